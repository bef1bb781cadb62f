import type { Toast, ToastTone } from '@velmora/core/workspace/toast';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ToastMessage extends Toast {
  /** Counted from 1 and never used again. */
  id: number;
  tone: ToastTone;
}

export interface ToastStoreState {
  /** In the order shown. */
  messages: readonly ToastMessage[];
  /** The returned function takes the Toast away. */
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
