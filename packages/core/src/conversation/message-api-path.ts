/** Everything that the site answers about conversations stands below it. */
export const MESSAGE_API_PATH = '/api/message';

/** The address of one conversation, as an endpoint declares it. */
export const CONVERSATION_API_PATH = `${MESSAGE_API_PATH}/conversations/:conversationId` as const;

/** The address of one message, as an endpoint declares it. */
export const ONE_MESSAGE_API_PATH = `${MESSAGE_API_PATH}/messages/:messageId` as const;
