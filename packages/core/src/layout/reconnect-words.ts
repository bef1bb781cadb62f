/**
 * A button's label for reconnecting, and the message while the network is still missing.
 */
export const RECONNECT_WORDS = { button: '重新連線', stillOffline: '仍然沒有網路連線' } as const;
