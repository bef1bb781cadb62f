import type { Toast, ToastTone } from '@velmora/core/workspace/toast';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ToastMessage extends Toast {
  /** Counted from 1 and never reused. */
  id: number;
  tone: ToastTone;
}

export interface ToastStoreState {
  /** The messages in the order in which they were shown. */
  messages: readonly ToastMessage[];
  /** Shows a toast. Returns the function that removes it. */
  show(toast: Toast): () => void;
  dismiss(id: number): void;
}

export function createToastStore(): StoreApi<ToastStoreState> {
  let lastId = 0;
  return createStore<ToastStoreState>()((set, get) => ({
    messages: [],
    show(toast) {
      const id = ++lastId;
      set({ messages: [...get().messages, { ...toast, tone: toast.tone ?? 'info', id }] });
      return () => get().dismiss(id);
    },
    dismiss(id) {
      const { messages } = get();
      if (messages.some((message) => message.id === id)) {
        set({ messages: messages.filter((message) => message.id !== id) });
      }
    },
  }));
}
