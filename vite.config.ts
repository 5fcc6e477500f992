import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vitest/config";

export default defineConfig({
  plugins: [react(), tailwindcss()],
  // The crypto package finds its WebAssembly file beside its own module.
  optimizeDeps: { exclude: ["@matrix-org/matrix-sdk-crypto-wasm"] },
  build: { target: ["safari16.4", "chrome111", "firefox115"], chunkSizeWarningLimit: 4000 },
  test: {
    include: ["src/**/*.test.{ts,tsx}", "deployment/**/*.test.ts"],
    environment: "happy-dom",
    setupFiles: ["src/text/setup.ts"],
  },
});
