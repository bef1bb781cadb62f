import { errorMessage } from '@velmora/core/http/failure-lines';
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { CUSTOM_LINK_FAILED } from '@velmora/core/sharing/share-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useAppLeaving } from '../shared/app-leaving-context';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';
import { useUnsavedWork } from '../shared/use-unsaved-work';
import {
  createCustomLinkStore,
  type CustomLink,
  type CustomLinkState,
  type PersistCustomLink,
} from './custom-link-store';

export type CustomLinkView = CustomLinkState &
  Pick<CustomLink, 'type' | 'setDraft' | 'save' | 'follow' | 'settle'>;

/**
 * The state of one mounted Custom Link input. The last text is saved even if the dialog is closed before. A dialog that
 * can stay open to show a refusal must await `settle` before it closes.
 */
export function useCustomLink(
  initial: string | null,
  persist: PersistCustomLink,
  onSaved: (saved: string | null) => void,
): CustomLinkView {
  const latest = useLatest({ persist, onSaved });
  const isMounted = useIsMounted();
  const [{ store, type, setDraft, save, follow, settle }] = useState(() =>
    createCustomLinkStore(
      initial,
      async (slug) => {
        try {
          return await latest.read().persist(slug);
        } catch (failure) {
          if (!isMounted()) pageUnsavedWork.offerTypedText(slug, errorMessage(failure, CUSTOM_LINK_FAILED));
          throw failure;
        }
      },
      (saved) => {
        if (isMounted()) latest.read().onSaved(saved);
      },
    ),
  );
  const isLeaving = useAppLeaving();
  useEffect(() => {
    if (isLeaving) return;
    return () => {
      const { draft, saved, error } = store.getState();
      // The person may have read that the link was refused, and closed the dialog all the same.
      if (error !== null && draft.trim() !== saved.trim()) pageUnsavedWork.offerLostText(draft, error);
      void settle();
    };
  }, [store, settle, isLeaving]);
  useUnsavedWork({
    questionBefore(leave) {
      const { draft, saved, error } = store.getState();
      return (typeof leave === 'string' || error !== null) && draft.trim() !== saved.trim()
        ? UNSAVED_BOX_QUESTION
        : null;
    },
    store: settle,
  });
  return { ...useStore(store), type, setDraft, save, follow, settle };
}
