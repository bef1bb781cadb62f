/** The Feature Flag for the microphone and the button 朗讀 in the AI chat. */
export const CHAT_SPEECH_FLAG = 'chat-speech';
