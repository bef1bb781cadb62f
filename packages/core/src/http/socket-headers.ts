/** With these headers, the site reports a change to every live connection except `socketId`. */
export const socketHeaders = (socketId: string | null | undefined): { headers?: { 'X-Socket-ID': string } } =>
  socketId ? { headers: { 'X-Socket-ID': socketId } } : {};
