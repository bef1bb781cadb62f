/** The Feature Flag behind the AI chat's microphone and its 朗讀. */
export const CHAT_SPEECH_FLAG = 'chat-speech';
