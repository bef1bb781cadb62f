import {
  strandedViewsOf,
  withViewDeletionAnswer,
  type StrandedViews,
} from '@velmora/core/permission/stranded-views';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BoxRefusalStep } from '../table-view/settings-box/box-save';

export interface ViewDeletionStepState {
  /** What the refused save would delete, while the question waits for its answer. */
  stranded: StrandedViews | null;
}

export interface ViewDeletionStep<Body> extends BoxRefusalStep<Body> {
  store: StoreApi<ViewDeletionStepState>;
}

/** The question of a settings box whose save would delete views. A save that carries the answer is not asked again. */
export function createViewDeletionStep<
  Body extends { delete_stranded_views?: boolean | undefined },
>(): ViewDeletionStep<Body> {
  const store = createStore<ViewDeletionStepState>(() => ({ stranded: null }));
  let held: Body | null = null;
  return {
    store,
    asks(error, body) {
      const stranded = body.delete_stranded_views ? null : strandedViewsOf(error);
      held = body;
      store.setState({ stranded });
      return stranded !== null;
    },
    confirm() {
      store.setState({ stranded: null });
      return held && withViewDeletionAnswer(held);
    },
    cancel: () => store.setState({ stranded: null }),
  };
}
