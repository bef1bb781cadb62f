/** Nearly all requests about conversations have a path below this one. */
export const MESSAGE_API_PATH = '/api/message';

/** The path of one conversation, for endpoints. */
export const CONVERSATION_API_PATH = `${MESSAGE_API_PATH}/conversations/:conversationId` as const;

/** The path of one message, for endpoints. */
export const ONE_MESSAGE_API_PATH = `${MESSAGE_API_PATH}/messages/:messageId` as const;
