import { errorMessage } from '@velmora/core/http/failure-lines';
import { UNSAVED_BOX_QUESTION } from '@velmora/core/settings/settings-words';
import { CUSTOM_LINK_FAILED } from '@velmora/core/sharing/share-words';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import { useOnPage } from '../shared/use-on-page';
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
 * One Custom Link for a box's life. What was typed last is sent also when the box goes first. A box that can stay open to
 * show a refusal awaits `settle` before it closes.
 */
export function useCustomLink(
  initial: string | null,
  persist: PersistCustomLink,
  onSaved: (saved: string | null) => void,
  /** Tells why the site refused the link, once the box is gone that would have shown both. */
  onRefusedLate: (words: string, link: string) => void,
): CustomLinkView {
  const latest = useLatest({ persist, onSaved, onRefusedLate });
  const isOnPage = useOnPage();
  const [{ store, type, setDraft, save, follow, settle }] = useState(() =>
    createCustomLinkStore(
      initial,
      async (slug) => {
        try {
          return await latest.read().persist(slug);
        } catch (failure) {
          if (!isOnPage()) latest.read().onRefusedLate(errorMessage(failure, CUSTOM_LINK_FAILED), slug);
          throw failure;
        }
      },
      (saved) => {
        if (isOnPage()) latest.read().onSaved(saved);
      },
    ),
  );
  useEffect(() => () => void settle(), [settle]);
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
