/*
 * Keeps the draft of a view made from a template and sends it once per attempt. The outcome goes
 * to the page in one of two ways, depending on whether the dialog is still visible when the answer
 * arrives. The callbacks are fetched through `page()` at each use, so those of the latest render
 * are called even after a long wait.
 */
import {
  EMPTY_VIEW_TEMPLATE_START,
  viewTemplateStartErrorLine,
  viewTemplateStartPayload,
  type ViewTemplateStartDraft,
} from '@velmora/core/table-view/making/template-start';
import type { ViewTemplateStart } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { SavedView } from '@velmora/core/table-view/view-requests';
import { useLayoutEffect, useState } from 'react';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { holdValue } from '../../shared/hold-value';
import { useLatest } from '../../shared/use-latest';

export interface TemplateStartCallbacks<Kind extends TableViewKind = TableViewKind> {
  send(start: ViewTemplateStart): Promise<SavedView<Kind>>;
  onMade(made: SavedView<Kind>): void;
  /** Called if the dialog was removed by a navigation before the view was created. */
  onMadeAway(made: SavedView<Kind>): void;
  onClose(): void;
}

export interface TemplateStartState {
  draft: ViewTemplateStartDraft;
  creating: boolean;
  /** Why the last attempt failed, or an empty text. */
  error: string;
  /** `edit` gets the current draft. */
  change(edit: (draft: ViewTemplateStartDraft) => ViewTemplateStartDraft): void;
  create(): Promise<void>;
  close(): void;
}

export type TemplateStartStore = StoreApi<TemplateStartState>;

export interface TemplateStartSource<Kind extends TableViewKind> {
  page(): TemplateStartCallbacks<Kind>;
  /** Whether the dialog is visible. */
  isShown(): boolean;
}

/** The state of the dialog 從範本建立. */
export function createTemplateStartStore<Kind extends TableViewKind>({
  page,
  isShown,
}: TemplateStartSource<Kind>): TemplateStartStore {
  return createStore<TemplateStartState>((set, get) => ({
    draft: EMPTY_VIEW_TEMPLATE_START,
    creating: false,
    error: '',
    change: (edit) => set(({ draft }) => ({ draft: edit(draft), error: '' })),

    async create() {
      const start = viewTemplateStartPayload(get().draft);
      if (!start || get().creating) return;
      // Set before the first `await`, so a second press in the same moment already finds
      // `creating` true and stops above.
      set({ creating: true, error: '' });
      let made: SavedView<Kind>;
      try {
        made = await page().send(start);
      } catch (failure) {
        // The draft stays as it was, so the same input can be sent again.
        return set({ creating: false, error: viewTemplateStartErrorLine(failure) });
      }
      // Comes before the check of `isShown`, so that the store can create again whichever way the
      // outcome goes.
      set({ creating: false });
      if (!isShown()) return page().onMadeAway(made);
      page().onClose();
      page().onMade(made);
    },

    close: () => page().onClose(),
  }));
}

export function useTemplateStart<Kind extends TableViewKind>(
  callbacks: TemplateStartCallbacks<Kind>,
): TemplateStartStore {
  const latest = useLatest(callbacks);
  const [{ shown, store }] = useState(() => {
    const shown = holdValue(false);
    return { shown, store: createTemplateStartStore({ page: latest.read, isShown: shown.read }) };
  });
  // The cleanup marks the dialog as hidden when it is removed, which sends a late answer to
  // `onMadeAway`. Setting true here and not in the initial state matters when React runs the
  // effect again after a cleanup, as Strict Mode does in development.
  useLayoutEffect(() => {
    shown.set(true);
    return () => shown.set(false);
  }, [shown]);
  return store;
}
