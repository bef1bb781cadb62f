import type { ViewPublishImpact } from '@velmora/core/table-view/view-endpoints';
import {
  IMPACT_READ_FAILED,
  viewPublicMessage,
  viewPublicTitle,
} from '@velmora/core/table-view/view-share-words';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createPublicBoxStore,
  type PublicBoxState,
  type SavePublic,
} from '../../../sharing/public-box-store';

export interface ViewPublicState extends PublicBoxState {
  /** Whether the consequences of turning it on are being read. */
  reading: boolean;
  /** Shown before it is turned on. */
  question: { title: string; message: string } | null;
  /** Turning it off is saved at once. Turning it on shows a question first. */
  toggle(next: boolean): void;
  confirm(): void;
  cancel(): void;
  /** Applies the value after the view was read again. */
  follow(value: boolean): void;
}

export type ViewPublicStore = StoreApi<ViewPublicState>;

export interface ViewPublicParts {
  start: boolean;
  /** The name of the kind of view. */
  word: string;
  save: SavePublic;
  readImpact(): Promise<ViewPublishImpact>;
  /** Whether the switch is still mounted, so that a question can be asked. */
  isShown(): boolean;
  /** Called with the saved value. */
  onSaved(value: boolean): void;
}

/** The switch 公開分享 of a view. It is saved separately from the rest of the dialog. */
export function createViewPublicStore(parts: ViewPublicParts): ViewPublicStore {
  const { start, word, readImpact, isShown, onSaved } = parts;
  let written = start;
  const box = createPublicBoxStore(start, async (next) => (written = await parts.save(next)), isShown);

  const store = createStore<ViewPublicState>((set, get) => {
    async function save(next: boolean): Promise<void> {
      if (await box.toggle(next)) onSaved(written);
    }
    async function ask(): Promise<void> {
      const press = atPress();
      set({ error: '', reading: true });
      const impact = await readImpact().catch(() => null);
      if (!impact) return set({ reading: false, error: IMPACT_READ_FAILED });
      set({ reading: false });
      if (!isShown()) return;
      const title = viewPublicTitle(word);
      const question = { title, message: viewPublicMessage(word, impact) };
      // The person may be typing in another tab of the dialog, where the next Enter would answer the question.
      press.ifStillWaiting(() => set({ question }), { title, label: '繼續' });
    }

    return {
      ...box.store.getState(),
      reading: false,
      question: null,
      toggle(next) {
        const { saving, reading } = get();
        if (saving || reading) return;
        void (next ? ask() : save(false));
      },
      confirm() {
        if (!get().question) return;
        set({ question: null });
        void save(true);
      },
      cancel: () => set({ question: null }),
      follow: box.follow,
    };
  });

  box.store.subscribe((state) => store.setState(state));
  return store;
}
