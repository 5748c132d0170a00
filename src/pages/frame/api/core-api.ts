import { api } from './api';
import { createApiCore } from './core/api-core';

/** The endpoints that pages share with other kinds of client, over this page's own client. */
export const coreApi = createApiCore({
  request: (call) => api.send(call),
  binary: async () => {
    throw new Error('binary requests are not wired on desktop');
  },
  stream: async () => {
    throw new Error('stream requests are not wired on desktop');
  },
});
