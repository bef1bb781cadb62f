/*
 * Gives a component the state and the commands of the switch for one view. The store is created
 * once, at the first render, with its requests bound to the view of that moment. After that only
 * `is_public` is passed on to it, by an effect, and each change in the store renders the component
 * again.
 */
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { readViewPublishImpact, saveViewPublic } from '@velmora/core/table-view/view-requests';
import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { createViewPublicStore, type ViewPublicState } from './view-public-store';

export interface PublicView extends Pick<TableView, 'id' | 'is_public'> {
  kind: TableViewKind;
  /** The name of the kind of view. */
  word: string;
}

/** The switch 公開分享 while its tab is mounted. Later changes of the view's id and `onSaved` are ignored. */
export function useViewPublic(
  { kind, word, id, is_public: isPublic }: PublicView,
  onSaved: (value: boolean) => void,
): Omit<ViewPublicState, 'follow'> {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const [{ store, followChange }] = useState(() => {
    const store = createViewPublicStore({
      start: isPublic,
      word,
      save: (next) => saveViewPublic(http, kind, id, next),
      readImpact: () => readViewPublishImpact(http, kind, id),
      isShown: isMounted,
      onSaved,
    });
    // The last value received from outside. If the view is private and the person turns the switch
    // on, a render that still passes false equals `seen` and does not turn it back. The first run
    // of the effect does nothing for the same reason.
    let seen = isPublic;
    return {
      store,
      followChange(value: boolean) {
        if (value !== seen) store.getState().follow(value);
        seen = value;
      },
    };
  });
  // A layout effect runs before the browser paints, so the old value does not flash.
  useLayoutEffect(() => followChange(isPublic), [followChange, isPublic]);

  return useStore(store);
}
