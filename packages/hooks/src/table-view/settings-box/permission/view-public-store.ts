import type { ViewPublishImpact } from '@velmora/core/table-view/view-endpoints';
import {
  IMPACT_READ_FAILED,
  viewPublicMessage,
  viewPublicTitle,
} from '@velmora/core/table-view/view-share-words';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createPublicBoxStore,
  type PublicBoxState,
  type SavePublic,
} from '../../../sharing/public-box-store';

export interface ViewPublicState extends PublicBoxState {
  /** What turning it on would open is being read. */
  reading: boolean;
  /** Asked before it is turned on. */
  question: { title: string; message: string } | null;
  /** Turning it off saves at once; turning it on asks first. */
  toggle(next: boolean): void;
  confirm(): void;
  cancel(): void;
  /** Takes the value that a new read of the view brought. */
  follow(value: boolean): void;
}

export type ViewPublicStore = StoreApi<ViewPublicState>;

export interface ViewPublicParts {
  start: boolean;
  /** What the kind of view is called. */
  word: string;
  save: SavePublic;
  readImpact(): Promise<ViewPublishImpact>;
  /** Hears what the site wrote. */
  onSaved(value: boolean): void;
}

/** 公開分享 of a view, which the box's 儲存 does not read. */
export function createViewPublicStore(parts: ViewPublicParts): ViewPublicStore {
  const { start, word, readImpact, onSaved } = parts;
  let written = start;
  const box = createPublicBoxStore(start, async (next) => (written = await parts.save(next)));

  const store = createStore<ViewPublicState>((set, get) => {
    async function save(next: boolean): Promise<void> {
      if (await box.toggle(next)) onSaved(written);
    }
    async function ask(): Promise<void> {
      set({ error: '', reading: true });
      const impact = await readImpact().catch(() => null);
      set(
        impact
          ? {
              reading: false,
              question: { title: viewPublicTitle(word), message: viewPublicMessage(word, impact) },
            }
          : { reading: false, error: IMPACT_READ_FAILED },
      );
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
