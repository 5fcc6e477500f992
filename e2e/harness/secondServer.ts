import { once } from "node:events";
import { type AddressInfo, createServer } from "node:net";
import { test as base } from "./journey.ts";

interface SecondServer {
  /** With the port, for any scheme. */
  host: string;
  /** Also those that never became a request, such as a failed "https:". */
  connections(): number;
}

/** A server of somebody else, which the app must not be made to call. */
export const test = base.extend<{ secondServer: SecondServer }>({
  // oxlint-disable-next-line no-empty-pattern
  secondServer: async ({}, provide) => {
    let connections = 0;
    const server = createServer((socket) => {
      connections += 1;
      socket.destroy();
    });
    await once(server.listen(0, "127.0.0.1"), "listening");
    await provide({ host: `127.0.0.1:${(server.address() as AddressInfo).port}`, connections: () => connections });
    server.close();
  },
});
