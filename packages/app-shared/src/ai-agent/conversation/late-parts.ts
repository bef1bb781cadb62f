// The parts of the chat area that are only needed for a conversation with messages. The program starts on an empty
// draft, so they load after its first paint.

export { AiChatMessages } from './messages/ai-chat-messages';
export { AiMessageSearch } from './messages/ai-message-search';
export { ShareModal } from './share-modal';
