/*
 * Derives what a chat shows and allows from its messages and draft, where empty content marks an
 * answer without text yet.
 */
import type { AssistantTurn } from './prompt-assistant-requests';

/** The messages without an answer that is still empty. */
export const shownAssistantMessages = <Message extends AssistantTurn>(messages: readonly Message[]) =>
  messages.filter(({ content }) => content !== '');

/**
 * An empty list gives false, because `undefined` is not an empty string.
 */
export const isWaitingForAnswer = (messages: readonly AssistantTurn[]): boolean =>
  messages.at(-1)?.content === '';

/**
 * A draft of only whitespace does not count.
 */
export const maySendToAssistant = (draft: string, isLoading: boolean): boolean =>
  !isLoading && draft.trim() !== '';

export const ASSISTANT_WORDS = {
  title: '提示詞小助手',
  pendingHeading: '這張卡片已經有提示詞',
  pendingNote: '要修改它，還是重新寫一個？',
  modify: '修改現在的提示詞',
  create: '寫一個新的提示詞',
  pendingHint: '按下「生成提示詞」之前，卡片上的提示詞不會改變。',
  placeholder: '輸入您的描述...',
  send: '送出',
  generate: '生成提示詞',
  generating: '正在生成...',
} as const;
