// What the chat area only draws for a conversation with messages. The program starts on an empty draft, so
// these load after its first paint.

export { AiChatMessages } from './messages/ai-chat-messages';
export { AiMessageSearch } from './messages/ai-message-search';
export { ShareModal } from './share-modal';
