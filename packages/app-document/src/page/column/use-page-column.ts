import type { Editor } from '@tiptap/core';
import type { PageMode } from '@velmora/core/document/page-mode';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { systemTimers } from '@velmora/core/time/timers';
import type { EditorAdapter } from '@velmora/editor/content-editor/editor-adapter';
import { editorBody } from '@velmora/editor/collab/editor-body';
import { writeInView } from '@velmora/editor/content-editor/write-in-view';
import { LONG_TOAST_MS, type Notify } from '@velmora/hooks/document/actions/page-notice';
import {
  BODY_UNDRAWABLE,
  EDITS_REFUSED,
  isRefusal,
  saveLineOf,
} from '@velmora/hooks/document/body/save-failure-words';
import type { OnRenamed, PageTitles } from '@velmora/hooks/document/title/page-title-store';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useOnline } from '@velmora/shell/frame/offline/use-online';
import { useEffect, useRef, useState } from 'react';
import { useOfflineFileClicks } from '../body/use-offline-file-clicks';
import { type ChildBlocksHost, usePageChildBlocks } from '../body/use-page-child-blocks';
import { pageLinkOpener, usePageLinks, useTreePageLinks } from '../body/use-page-links';
import { type PageLiveOptions, usePageLive } from '../body/use-page-live';
import { useClosedPageToasts } from '../use-closed-page-toasts';
import { usePageTitleBox } from './use-page-title-box';

export interface PageColumnOptions {
  view: {
    page: SidebarPageRow;
    latestPage(): SidebarPageRow;
    mode: PageMode;
    editable: boolean;
    isCutOff: boolean;
    autofocusTitle: boolean;
    onTitleFocused(): void;
  };
  live: Pick<
    PageLiveOptions,
    | 'socket'
    | 'person'
    | 'body'
    | 'offline'
    | 'connectivity'
    | 'onBodyLoaded'
    | 'onOpensAgain'
    | 'onForbidden'
  > & {
    onRenamed: OnRenamed;
    titles: PageTitles;
  };
  adapter: EditorAdapter;
  links: { rows: PageTreeStore; openByPart(part: string): boolean };
  host(): ChildBlocksHost;
  notify: Notify;
}

const LATE_AFTER_MS = 5000;

/** The height of the toolbar, which covers the top of a scrolled page. */
const TOP_BAR_PX = 48;

export type PageColumn = ReturnType<typeof usePageColumn>;

/**
 * Creates the title and the body of an open page, and returns the props for `PageColumnView` and the components around
 * it.
 */
export function usePageColumn({ view, live: liveOptions, adapter, links, host, notify }: PageColumnOptions) {
  const { page, latestPage, ...shown } = view;
  // If the site has not created the page yet when it is opened, there is no body to read.
  const [isNew] = useState(() => earlyIds.isAwaited(page.id));
  const isCreatedLate = useIsCreatedLate(page.id);
  const { onRenamed, titles, ...liveParts } = liveOptions;
  // The editor is stored twice: the state renders what depends on it, and the holder is read by objects that are
  // created before the editor.
  const [editor, setEditor] = useState<Editor | null>(null);
  const [held] = useState(() => holdValue<Editor | null>(null));
  const rootRef = useRef<HTMLElement | null>(null);
  const [bodyAccess] = useState(() => editorBody(held.read));

  const { onEditsLost, onActionFailed, onTitleLost } = useClosedPageToasts(typedTitle);
  const pageId = earlyIds.firstId(page.id);
  const title = usePageTitleBox({
    pageId,
    savedTitle: () => latestPage().title,
    row: page,
    editor,
    onRenamed,
    onTitleLost,
    titles,
  });
  function typedTitle(): string {
    return title.pageTitle.getState().draft.trim() || latestPage().title;
  }
  const { steps, slashItems } = usePageChildBlocks({
    pageId,
    host,
    editor: held.read,
    notify,
    onFailedAfterClose: onActionFailed,
  });
  const pageLinks = useTreePageLinks(links.rows);
  const live = usePageLive({
    ...liveParts,
    page,
    pageLinks,
    editorBody: bodyAccess,
    children: steps,
    onEditsLost,
  });
  // The status line is easy to miss, but the person must know while the text can still be copied.
  const editsAreRefused = isRefusal(live.saveFailure);
  useEffect(() => {
    if (editsAreRefused) notify(EDITS_REFUSED, LONG_TOAST_MS);
  }, [editsAreRefused, notify]);
  usePageLinks({
    tree: links.rows,
    pageLinks,
    editor,
    rootRef,
    onOpenInternal: pageLinkOpener(links, notify),
  });
  useOfflineFileClicks(editor, rootRef, useOnline(liveParts.connectivity), notify);

  return {
    view: {
      ...shown,
      title: page.title,
      titleBox: title,
      saveError: live.isUndrawable
        ? BODY_UNDRAWABLE
        : saveLineOf({
            body: live.saveFailure,
            title: title.renameFailure,
            read: isNew ? null : live.readFailure,
            isCutOff: shown.isCutOff,
            isCreatedLate,
          }),
      isUnread: !live.bodyLoaded && !live.isUndrawable && !isNew,
      isReadRefused: isRefusal(live.readFailure),
      parts: live.body.parts,
      buildFailed: live.body.buildFailed,
      adapter,
      rootRef,
      slashItems,
      onReady(ready: Editor) {
        held.set(ready);
        setEditor(ready);
        live.body.attach();
      },
      onDocChanged: live.body.onDocChanged,
      focusEnd: () => void held.read()?.commands.focus('end'),
    },
    /** Puts the caret into the page, so that the person can write at once. */
    write() {
      const body = held.read();
      if (!latestPage().title) title.titleInput.current?.focus();
      else if (body) writeInView(body, TOP_BAR_PX);
    },
    calls: live.calls,
    onActionFailed,
    people: live.people,
    editor,
    readEditor: held.read,
    title,
    bodyLoaded: live.bodyLoaded,
  };
}

/** Whether the site has not created the page yet although it was asked some seconds ago. */
function useIsCreatedLate(pageId: string): boolean {
  const isAwaited = earlyIds.isAwaited(pageId);
  const [isLate, setIsLate] = useState(false);
  useEffect(() => {
    if (!isAwaited) return;
    return systemTimers.after(LATE_AFTER_MS, () => setIsLate(true));
  }, [isAwaited]);
  return isAwaited && isLate;
}
