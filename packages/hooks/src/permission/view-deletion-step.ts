import {
  strandedViewsOf,
  withViewDeletionAnswer,
  type StrandedViews,
} from '@velmora/core/permission/stranded-views';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { BoxRefusalStep } from '../table-view/settings-box/box-save';

export interface ViewDeletionStepState {
  /** The views that would be deleted. Null while no question is open. */
  stranded: StrandedViews | null;
}

export interface ViewDeletionStep<Body> extends BoxRefusalStep<Body> {
  store: StoreApi<ViewDeletionStepState>;
}

/**
 * The question of a settings dialog whose save would delete views. It is not asked again if the save already contains
 * the answer, nor after the dialog was closed: then the save has failed.
 */
export function createViewDeletionStep<Body extends { delete_stranded_views?: boolean | undefined }>(
  isShown: () => boolean,
): ViewDeletionStep<Body> {
  const store = createStore<ViewDeletionStepState>(() => ({ stranded: null }));
  let held: Body | null = null;
  return {
    store,
    asks(error, body) {
      const stranded = body.delete_stranded_views || !isShown() ? null : strandedViewsOf(error);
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
