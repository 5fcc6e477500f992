// Read by the highlighter as it loads. Without it, it takes the worker's messages for its own.
Object.assign(globalThis, { Prism: { disableWorkerMessageHandler: true } });
