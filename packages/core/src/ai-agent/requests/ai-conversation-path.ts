/*
 * Builds the AI conversation paths by extending one another, so a changed prefix or parameter name
 * reaches the longer ones.
 */
import { MESSAGE_API_PATH } from '../../conversation/message-api-path';

export const AI_CONVERSATIONS_PATH = `${MESSAGE_API_PATH}/ai/conversations` as const;

/** Path patterns for endpoints. */
export const AI_CONVERSATION_PATH = `${AI_CONVERSATIONS_PATH}/:conversationId` as const;
export const AI_MESSAGE_PATH = `${AI_CONVERSATION_PATH}/messages/:messageId` as const;
