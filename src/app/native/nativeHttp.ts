import { CapacitorHttp } from "@capacitor/core";

interface NativeHttpRequest {
  url: string;
  headers?: Record<string, string>;
  /** A "blob" comes in base64. */
  responseType: "text" | "json" | "blob";
  connectTimeout: number;
  readTimeout: number;
}

/** Requests of the phone itself, which may ask servers that don't answer web pages. In a browser it is a plain fetch. */
export const nativeHttp = {
  async get(request: NativeHttpRequest): Promise<{ status: number; data: unknown }> {
    const { status, data } = await CapacitorHttp.get(request);
    return { status, data };
  },
};
