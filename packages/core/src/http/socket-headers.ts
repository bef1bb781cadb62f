/** With these on a write, the site tells of the change on every live connection but that of `socketId`. */
export const socketHeaders = (socketId: string | null | undefined): { headers?: { 'X-Socket-ID': string } } =>
  socketId ? { headers: { 'X-Socket-ID': socketId } } : {};
