/*
 * Shows the "more" menu of a page and, below its rows, who created the page and when. The actions
 * store holds whether the menu is open, and its remaining state helps to decide the rows. Rows and
 * footer are built only while the menu is open.
 */
import type { Editor } from '@tiptap/core';
import { pageMenuRows, pageMenuStateOf } from '@velmora/core/document/page-menu-rows';
import { parsePageTime } from '@velmora/core/document/page-time';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { relativeFromNow } from '@velmora/core/time/relative-time';
import { siteNow } from '@velmora/core/time/site-time';
import { formatFullTime } from '@velmora/core/time/time-words';
import type { PageActionsStore } from '@velmora/hooks/document/actions/page-actions-store';
import { pageMenuHandlers } from '@velmora/hooks/document/actions/page-menu-handlers';
import type { Notify } from '@velmora/hooks/document/actions/page-notice';
import { useClipboard, useSitePages } from '@velmora/hooks/platform/platform-context';
import { Icon } from '@velmora/ui/button/icon';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useStore } from 'zustand';
import { bodyMarkdownOf } from '../../dialogs/transfer/body-markdown-of';

export interface PageMoreMenuProps {
  page: SidebarPageRow;
  actions: PageActionsStore;
  /** Null until the body has loaded. */
  editor: Editor | null;
  online: boolean;
  notify: Notify;
  onOpenExport: () => void;
  onOpenMove: () => void;
  onOpenHistory: () => void;
}

const TRIGGER_CLASS =
  'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md text-base text-muted transition-colors hover:bg-surface-hover hover:text-ink data-[state=open]:bg-surface-press';

export function PageMoreMenu({ page, actions, editor, online, notify, ...open }: PageMoreMenuProps) {
  const { menuOpen, setMenuOpen, ...settings } = useStore(actions);
  const clipboard = useClipboard();
  const sitePages = useSitePages();

  // Called anew at each render of the open menu, so the rows follow the page, the settings and the
  // connection.
  const rowsNow = () =>
    pageMenuRows(pageMenuStateOf(page, settings, online), {
      ...pageMenuHandlers({
        actions,
        clipboard,
        sitePages,
        page,
        notify,
        // The editor is turned into Markdown when the handler asks for it, so text typed since the
        // menu was drawn is included. Before the body has loaded, throwing keeps an empty text
        // from passing for the page's content.
        markdown() {
          if (!editor) throw new Error('The body has not loaded.');
          return bodyMarkdownOf(editor);
        },
      }),
      move: open.onOpenMove,
      openExport: open.onOpenExport,
      openHistory: open.onOpenHistory,
    });
  // The relative time is worked out again at each render while the menu is open, and not at all
  // while it is closed.
  const created = menuOpen ? pageCreatedWords(page.creator_name, page.created_at) : null;

  return (
    <ActionMenu
      open={menuOpen}
      onOpenChange={setMenuOpen}
      trigger={<Icon name="more" />}
      triggerLabel="more"
      triggerClassName={TRIGGER_CLASS}
      rows={menuOpen ? rowsNow() : []}
      footer={
        created && (
          <Tooltip content={created.exact}>
            <p className="truncate px-3 py-1 text-xs text-muted">{created.line}</p>
          </Tooltip>
        )
      }
    />
  );
}

/** Returns who created a page and when, or null if neither is known. `exact` is the full time, for a tooltip. */
export function pageCreatedWords(creatorName: string | null, createdAt: string | null) {
  const time = parsePageTime(createdAt);
  // Compares with null, so a time of 0 still counts as known. An empty name counts as unknown,
  // just like null.
  if (time === null) return creatorName ? { line: `由 ${creatorName} 建立`, exact: null } : null;
  // `toISOString` throws on an invalid date, so `parsePageTime` has to return null for text it
  // cannot read, not NaN.
  const iso = new Date(time).toISOString();
  const when = `建立於 ${relativeFromNow(iso, siteNow())}`;
  // With the name A the line is "由 A 建立於 …", and without a name it starts at "建立於".
  return { line: creatorName ? `由 ${creatorName} ${when}` : when, exact: formatFullTime(iso) };
}
