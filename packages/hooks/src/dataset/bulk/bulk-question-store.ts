import type { OptionAccess } from '@velmora/core/custom-table/table/field-access';
import type { BulkSettings, BulkStep } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import type { BulkField } from '@velmora/core/dataset/bulk-change/bulk-field';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BulkChangeSender, BulkSelection } from './bulk-change-sender';

/** What 編輯欄位 offers for the view in which the rows were selected. */
export interface BulkFieldOffer {
  fields: readonly BulkField[];
  /** The choices that the person may set. */
  optionAccess: OptionAccess | undefined;
}

export interface BulkQuestionState {
  /** The open question. It stays as it was asked, also if the view behind it changes or is deleted. */
  asked: ({ step: BulkStep; picked: BulkSelection } & BulkFieldOffer) | null;
  /** Whether the change is being started. */
  busy: boolean;
  /** The reason why it could not be started. */
  error: string | null;
  ask(step: BulkStep, offer: BulkFieldOffer): void;
  close(): void;
  start(settings?: BulkSettings): Promise<void>;
  forgetError(): void;
}

/** The question before a bulk change. */
export const createBulkQuestionStore = (
  picked: () => BulkSelection | null,
  sender: BulkChangeSender,
): StoreApi<BulkQuestionState> =>
  createStore<BulkQuestionState>((set, get) => ({
    asked: null,
    busy: false,
    error: null,
    ask(step, offer) {
      const rows = picked();
      set({ asked: rows && { step, picked: rows, ...offer }, error: null });
    },
    close: () => set({ asked: null }),
    async start(settings) {
      const { asked, busy } = get();
      if (!asked || busy) return;
      set({ busy: true, error: null });
      const outcome = await sender.start(asked.picked, asked.step, settings);
      set({
        busy: false,
        asked: outcome.ok ? null : { ...asked, picked: outcome.picked },
        error: outcome.ok ? null : outcome.message,
      });
    },
    forgetError: () => set({ error: null }),
  }));
