// The two texts that have a meaning of their own on chat sockets, for the app and the service.

/** The `content` of the app's heartbeat frame, and the whole of the service's echo. */
export const HEARTBEAT = 'chatHeartBeat';

/** The frame that ends a streamed answer. */
export const DONE = '[DONE]';
