import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import { useOnPage } from '../shared/use-on-page';
import {
  createCustomLinkStore,
  type CustomLink,
  type CustomLinkState,
  type PersistCustomLink,
} from './custom-link-store';

export type CustomLinkView = CustomLinkState &
  Pick<CustomLink, 'type' | 'setDraft' | 'save' | 'follow' | 'settle'>;

/** One Custom Link for a box's life. Nothing is sent once the box has gone, so await `settle` before closing it. */
export function useCustomLink(
  initial: string | null,
  persist: PersistCustomLink,
  onSaved: (saved: string | null) => void,
): CustomLinkView {
  const latest = useLatest({ persist, onSaved });
  const isOnPage = useOnPage();
  const [{ store, type, setDraft, save, follow, settle, dispose }] = useState(() =>
    createCustomLinkStore(
      initial,
      (slug) => latest.read().persist(slug),
      (saved) => {
        if (isOnPage()) latest.read().onSaved(saved);
      },
    ),
  );
  useEffect(() => dispose, [dispose]);
  return { ...useStore(store), type, setDraft, save, follow, settle };
}
