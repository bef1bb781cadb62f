/*
 * Keeps the text size and the send key in a store, and reads, saves and applies them through an
 * environment that the client supplies. The setters change the state first and then save the
 * choice. Creating the store or calling `readSaved` only loads the choices, so `applyFontSize`
 * must follow for the size to take effect.
 */
import { createStore, type StoreApi } from 'zustand/vanilla';
import { rememberText } from '../platform/remember-text';

export const FONT_SIZE_LABEL = '對話文字大小';

/** In a browser, the class on the root element sets the text size. The points are for clients without CSS. */
export const FONT_SIZES = {
  small: { label: '小', points: 14, outputPoints: 13, rootClass: 'chat-font-small' },
  medium: { label: '中', points: 16, outputPoints: 15, rootClass: 'chat-font-medium' },
  large: { label: '大', points: 18, outputPoints: 17, rootClass: 'chat-font-large' },
};
export type FontSize = keyof typeof FONT_SIZES;

/**
 * The options follow the key order of `FONT_SIZES`, so reordering that object reorders the
 * choices.
 */
export const fontSizeOptions = (Object.keys(FONT_SIZES) as FontSize[]).map((value) => ({
  value,
  label: FONT_SIZES[value].label,
}));

/**
 * `as const` keeps the values as literals. Without it `SendMethod` would widen to any string.
 */
export const sendMethodOptions = [
  { value: 'enter', label: 'Enter', description: '按 Enter 發送，Shift+Enter 換行' },
  { value: 'alt-enter', label: 'Alt+Enter', description: '按 Alt+Enter 發送，Enter 換行' },
] as const;
export type SendMethod = (typeof sendMethodOptions)[number]['value'];

/**
 * Comparing with the options, unlike the `in` operator, also rejects inherited names such as
 * 'toString'.
 */
export function isFontSize(value: unknown): value is FontSize {
  return fontSizeOptions.some((option) => option.value === value);
}

export function isSendMethod(value: unknown): value is SendMethod {
  return sendMethodOptions.some((option) => option.value === value);
}

export interface ChatDisplaySettings {
  fontSize: FontSize;
  sendMethod: SendMethod;
}

export interface ChatDisplaySettingsState extends ChatDisplaySettings {
  setFontSize(size: FontSize): void;
  setSendMethod(method: SendMethod): void;
  applyFontSize(): void;
  readSaved(): void;
}

export interface ChatDisplayEnvironment {
  read(key: string): string | null;
  write(key: string, value: string): void;
  applyFontSize(size: FontSize): void;
}

/**
 * The saved choices are found by these keys, so after a rename people would fall back to the
 * defaults.
 */
const FONT_SIZE_KEY = 'chat-font-size';
const SEND_METHOD_KEY = 'chat-send-method';

/** The text size of the chats and the key that sends a message, as chosen on this device. */
export function createChatDisplaySettingsStore(
  environment: ChatDisplayEnvironment,
): StoreApi<ChatDisplaySettingsState> {
  return createStore<ChatDisplaySettingsState>()((set, get) => ({
    ...savedChoices(environment),
    setFontSize(fontSize) {
      set({ fontSize });
      rememberText(environment, FONT_SIZE_KEY, fontSize);
      environment.applyFontSize(fontSize);
    },
    setSendMethod(sendMethod) {
      set({ sendMethod });
      rememberText(environment, SEND_METHOD_KEY, sendMethod);
    },
    // Reads the state at the time of the call, so it applies the latest size.
    applyFontSize: () => environment.applyFontSize(get().fontSize),
    // `set` merges, so replacing both choices leaves the store's methods in place.
    readSaved: () => set(savedChoices(environment)),
  }));
}

/**
 * `read` is taken out of its object and called alone, so an implementation must not rely on
 * `this`. Each choice falls back separately: a stored size of 'huge' with 'alt-enter' gives
 * 'medium' and 'alt-enter'.
 */
export function savedChoices({ read }: Pick<ChatDisplayEnvironment, 'read'>): ChatDisplaySettings {
  const fontSize = read(FONT_SIZE_KEY);
  const sendMethod = read(SEND_METHOD_KEY);
  return {
    fontSize: isFontSize(fontSize) ? fontSize : 'medium',
    sendMethod: isSendMethod(sendMethod) ? sendMethod : 'enter',
  };
}
