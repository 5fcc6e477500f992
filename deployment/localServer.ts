import { once } from "node:events";
import { createServer, type RequestListener, type Server } from "node:http";
import { createServer as createSocketServer, type Server as SocketServer, type Socket } from "node:net";
import { hasErrorCode } from "./hasErrorCode.ts";

export interface LocalServer {
  server: Server;
  port: number;
  /** Answers from now on. Until then, whoever comes is turned away. */
  open(answer: RequestListener): void;
  stop(): Promise<void>;
}

/**
 * Takes a port for good, on both addresses that "localhost" stands for: browsers prefer the second, and would show whatever
 * another user of the machine has answer there. The first free port from the wished one on, or any.
 */
export async function startLocalServer(wished = 0): Promise<LocalServer> {
  for (let port = wished; ; port += wished && 1) {
    const server = createServer();
    // What comes in by the second address is handed to the one server.
    const second = createSocketServer({ allowHalfOpen: true, noDelay: true }, (socket) =>
      server.emit("connection", socket),
    );
    server.on("connection", turnAway);
    const stop = async () => {
      second.close();
      server.close();
      server.closeAllConnections();
    };
    try {
      await listen(server, port, "127.0.0.1");
      const address = server.address();
      const taken = typeof address === "object" && address ? address.port : port;
      await listen(second, taken, "::1").catch((error: unknown) => {
        // Not every machine has the newer kind of address.
        if (hasErrorCode(error, "EADDRINUSE")) throw error;
      });
      return {
        server,
        port: taken,
        open(answer) {
          server.on("request", answer);
          server.off("connection", turnAway);
        },
        stop,
      };
    } catch (error) {
      await stop();
      if (!hasErrorCode(error, "EADDRINUSE") && !hasErrorCode(error, "EACCES")) throw error;
    }
  }
}

async function listen(server: SocketServer, port: number, host: string): Promise<void> {
  await once(server.listen(port, host), "listening");
}

function turnAway(socket: Socket): void {
  socket.destroy();
}
