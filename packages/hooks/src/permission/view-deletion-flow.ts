import { strandedViewsOf, type StrandedViews } from '@velmora/core/permission/stranded-views';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** If `deletesViews` is true, the request must contain the body from `withViewDeletionAnswer`. */
export type SendChange<Change> = (change: Change, deletesViews: boolean) => Promise<unknown>;

export interface ViewDeletionState<Change> {
  /** The refused change and the views that it would delete, while the person is asked about them. */
  stranded: { target: Change; views: StrandedViews } | null;
}

export interface ViewDeletionFlow<Change> {
  store: StoreApi<ViewDeletionState<Change>>;
  /**
   * Sends a change. If the site refuses it because views would be deleted, shows a question and returns false. Rejects
   * with all other failures.
   */
  send(change: Change, deletesViews?: boolean): Promise<boolean>;
  confirm(): Promise<boolean>;
  cancel(): void;
}

/**
 * Keeps a change that the site has refused because it would delete views, until the person has answered. The question
 * is only closed by the result of the same change. `keyOf` identifies the item of a change. If there are several
 * questions, they are shown one after another. If the screen with the questions was left, nobody can answer, so the
 * change has failed.
 */
export function createViewDeletionFlow<Change>(
  sendChange: SendChange<Change>,
  keyOf: (change: Change) => unknown = (change) => change,
  isShown: () => boolean = () => true,
): ViewDeletionFlow<Change> {
  type Held = NonNullable<ViewDeletionState<Change>['stranded']>;
  const store = createStore<ViewDeletionState<Change>>(() => ({ stranded: null }));
  let questions: Held[] = [];

  const setQuestions = (next: Held[]) => {
    questions = next;
    store.setState({ stranded: questions[0] ?? null });
  };
  const placeOf = (target: Change) => questions.findIndex((held) => keyOf(held.target) === keyOf(target));
  const drop = (target: Change) => setQuestions(questions.filter((_, at) => at !== placeOf(target)));

  async function send(target: Change, deletesViews = false) {
    try {
      await sendChange(target, deletesViews);
    } catch (failure) {
      const views = deletesViews || !isShown() ? null : strandedViewsOf(failure);
      if (!views) {
        drop(target);
        throw failure;
      }
      const at = placeOf(target);
      setQuestions(at < 0 ? [...questions, { target, views }] : questions.with(at, { target, views }));
      return false;
    }
    drop(target);
    return true;
  }

  return {
    store,
    send,
    async confirm() {
      const { stranded } = store.getState();
      return stranded !== null && send(stranded.target, true);
    },
    cancel: () => setQuestions(questions.slice(1)),
  };
}
