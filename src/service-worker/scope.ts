declare const self: ServiceWorkerGlobalScope;

/** The worker's global scope, under its own type. */
export const worker = self;
