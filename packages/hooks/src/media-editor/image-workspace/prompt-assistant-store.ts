import { errorMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isNetworkFailure } from '@velmora/core/http/request-failures';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import {
  type AssistantTurn,
  generateFinalPrompt,
  PROMPT_FAILED,
  sendChatMessage,
} from '@velmora/core/media-editor/image-workspace/prompt-assistant-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { STREAM_CUT_WORDS } from '../../ai-agent/chat/streams/stream-failure-words';

export interface AssistantMessage extends AssistantTurn {
  id: string;
  timestamp: number;
}

/** "pending" means that the person is asked whether to change the prompt of the card or write a new one. */
export type AssistantMode = 'create' | 'modify' | 'pending';

export interface PromptAssistantState {
  isOpen: boolean;
  /** The first message is the greeting. */
  messages: readonly AssistantMessage[];
  /** Whether a response is being received. */
  isLoading: boolean;
  /** Whether the final prompt is being written. */
  isGenerating: boolean;
  error: string | null;
  mode: AssistantMode;
  /** The prompt of the card when the dialog was opened. */
  existingPrompt: string;
  cardId: string | null;

  open(cardId: string, currentPrompt: string): void;
  selectCreateMode(): void;
  selectModifyMode(): void;
  close(): void;
  sendMessage(content: string): Promise<void>;
  /**
   * Turns the chat into a prompt, puts it into the card, and closes the dialog. Returns the card's old prompt if a new
   * one has replaced it, or else an empty text.
   */
  generatePrompt(): Promise<string>;
}

export type PromptAssistantStore = StoreApi<PromptAssistantState>;

export interface PromptAssistantParts {
  http: HttpClient;
  writePrompt(cardId: string, prompt: string): void;
  now?: () => number;
}

const WELCOME = '你好！我是提示詞小助手。想做一張什麼樣的圖片？說說主題、風格或氣氛，我來幫你寫成提示詞。';
const modifyWelcome = (prompt: string) => `這是目前的提示詞：\n\n${prompt}\n\n想怎麼修改？`;

/** Whether the chat contains enough to write a prompt. */
export const mayGenerate = (messages: readonly AssistantMessage[]) =>
  messages.some(({ role }) => role === 'user');

/** The 提示詞小助手, one dialog for all cards of the 圖像工作台. */
export function createPromptAssistantStore({
  http,
  writePrompt,
  now = Date.now,
}: PromptAssistantParts): PromptAssistantStore {
  const openings = createLatestGate();
  /**
   * Responses that were requested before the dialog was closed must be ignored, because it may now belong to another
   * card.
   */
  let isThisOpening = () => false;

  return createStore<PromptAssistantState>()((set, get) => {
    const messageOf = (role: AssistantTurn['role'], content: string): AssistantMessage => ({
      id: `msg_${now()}_${Math.random().toString(36).slice(2, 11)}`,
      role,
      content,
      timestamp: now(),
    });
    const greet = (mode: AssistantMode, words: string) =>
      set({ mode, messages: [messageOf('assistant', words)] });

    return {
      isOpen: false,
      messages: [],
      isLoading: false,
      isGenerating: false,
      error: null,
      mode: 'create',
      existingPrompt: '',
      cardId: null,

      open(cardId, currentPrompt) {
        isThisOpening = openings.begin();
        const existingPrompt = currentPrompt.trim();
        set({ isOpen: true, error: null, cardId, existingPrompt, mode: 'pending', messages: [] });
        if (existingPrompt === '') get().selectCreateMode();
      },
      selectCreateMode: () => greet('create', WELCOME),
      selectModifyMode: () => greet('modify', modifyWelcome(get().existingPrompt)),
      close() {
        openings.begin();
        // The next card need not wait for a response that is now ignored.
        const idle = { isLoading: false, isGenerating: false };
        set({ ...idle, isOpen: false, messages: [], error: null, cardId: null });
      },

      async sendMessage(content) {
        const words = content.trim();
        if (get().isLoading || words === '') return;
        const isCurrent = isThisOpening;
        const chat = [...get().messages, messageOf('user', words)];
        set({ messages: [...chat, messageOf('assistant', '')], isLoading: true, error: null });
        try {
          await sendChatMessage(http, turnsOf(chat, get()), (delta) => {
            if (!isCurrent()) return;
            const answer = get().messages.at(-1)!;
            set({
              messages: [...get().messages.slice(0, -1), { ...answer, content: answer.content + delta }],
            });
          });
        } catch (error) {
          if (isCurrent()) {
            set({ error: failureWordsOf(error), messages: get().messages.slice(0, -1) });
          }
        }
        if (isCurrent()) set({ isLoading: false });
      },

      async generatePrompt() {
        const { isGenerating, messages, cardId, mode, existingPrompt } = get();
        if (isGenerating || cardId === null || !mayGenerate(messages)) return '';
        const isCurrent = isThisOpening;
        let replaced = '';
        set({ isGenerating: true, error: null });
        try {
          const prompt = await generateFinalPrompt(http, turnsOf(messages, get()));
          if (isCurrent()) {
            writePrompt(cardId, prompt);
            if (mode === 'create') replaced = existingPrompt;
            get().close();
          }
        } catch (error) {
          if (isCurrent()) set({ error: errorMessage(error, PROMPT_FAILED) });
        }
        if (isCurrent()) set({ isGenerating: false });
        return replaced;
      },
    };
  });
}

function failureWordsOf(error: unknown): string {
  if (isNetworkFailure(error)) return STREAM_CUT_WORDS;
  return (error instanceof Error && error.message) || '發送訊息失敗';
}

/**
 * The chat in the form that a model expects. It begins with a message of the person, which contains the prompt to
 * change, if there is one.
 */
function turnsOf(
  [greeting, ...messages]: readonly AssistantMessage[],
  { mode, existingPrompt }: Pick<PromptAssistantState, 'mode' | 'existingPrompt'>,
): AssistantTurn[] {
  const opening: AssistantTurn[] =
    mode === 'modify' && greeting
      ? [{ role: 'user', content: `請幫我修改這個提示詞：\n${existingPrompt}` }, greeting]
      : [];
  return [...opening, ...messages]
    .filter(({ content }) => content !== '')
    .map(({ role, content }) => ({ role, content }));
}
