/*
 * Ties the title's store to the page on screen. The store holds the draft and the rename; this
 * hook feeds it the saved row, gives the title keys access to the draft, and lets waiting renames
 * go out when the page is left.
 */
import type { Editor } from '@tiptap/core';
import { useTitleEditorKeys } from '@velmora/app-shared/editor/use-title-editor-keys';
import { renamePage } from '@velmora/core/document/page-requests';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { pageTitleOf, type PageTitleParts } from '@velmora/hooks/document/title/page-title-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useAskBeforeLeaving, useSendOnPageLeave } from '@velmora/hooks/live-body/page-leave-scope';
import { useBackgroundSender } from '@velmora/hooks/live-body/use-background-sender';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';

export interface PageTitleBoxOptions extends Pick<
  PageTitleParts,
  'pageId' | 'savedTitle' | 'onRenamed' | 'titles' | 'onTitleLost'
> {
  editor: Editor | null;
  row: Pick<SidebarPageRow, 'title' | 'updated_at'>;
}

/**
 * The title's store is kept when the input is unmounted, so that unsaved text and a running rename are not lost when
 * the mode changes to 檢視.
 */
export function usePageTitleBox({ editor, row, ...parts }: PageTitleBoxOptions) {
  const http = useHttpClient();
  const backgroundSender = useBackgroundSender();
  // Kept from the first render, because a new object each time would make the effect below close
  // and open the title again on every render.
  const [titleParts] = useState<PageTitleParts>(() => ({
    ...parts,
    rename: (id, title) => renamePage(http, id, title),
    backgroundSender,
  }));
  const [pageTitle] = useState(() => pageTitleOf(titleParts));
  const {
    setDraft,
    schedule,
    sendWaitingRename,
    renameMayBeLost,
    renameIsUnsent,
    followRow,
    opened,
    closed,
  } = pageTitle.getState();
  const titleInput = useRef<HTMLTextAreaElement>(null);
  const keys = useTitleEditorKeys({
    titleInput,
    editor,
    hasBody: true,
    // Read at the key press, so the keys see the newest draft without a render.
    draft: () => pageTitle.getState().draft,
    setDraft,
    onTitleChanged: schedule,
  });
  const renameFailure = useStore(pageTitle, (state) => state.renameFailure);

  useEffect(() => {
    opened(titleParts);
    return closed;
  }, [opened, closed, titleParts]);
  // The time is passed too, so a newer row with an unchanged title is still reported.
  useEffect(() => followRow(row.title, row.updated_at), [followRow, row.title, row.updated_at]);
  useSendOnPageLeave(sendWaitingRename);
  // If nothing can be sent any more, an unsent rename is reason enough to ask; otherwise the store
  // decides whether one may be lost.
  useAskBeforeLeaving((cannotSend) => (cannotSend ? renameIsUnsent() : renameMayBeLost()));

  return { pageTitle, titleInput, keys, renameFailure };
}
