/*
 * Shows larger application pieces with canned data: a shell with a sortable sidebar, report
 * dialogs, a one-line question and a reconnect button. Each component holds the little state its
 * piece needs, and the default export pairs it with a title. Network outcomes are imitated by
 * local functions that answer, throw or wait.
 */
import { useTextQuestion } from '@velmora/app-shared/question/use-text-question';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import { SortableSidebarSections } from '@velmora/app-shared/layout/sortable-sidebar-sections';
import { ReportDialog } from '@velmora/app-shared/report/report-dialog';
import {
  APP_LIST_BACKGROUND,
  APP_MAIN_BACKGROUND,
  APP_SECTION_BACKGROUND,
} from '@velmora/core/layout/app-backgrounds';
import { REPORT_WORDS } from '@velmora/core/report/report-words';
import type { SendContentReport } from '@velmora/hooks/report/content-report';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { SIDEBAR_IDLE_CLASS, SIDEBAR_ITEM_CLASS } from '@velmora/ui/navigation/sidebar-nav';
import { useState, type ReactNode } from 'react';
import type { ExampleGroup } from './example-group';

/**
 * The keys identify the sections and also become part of their storage keys, so renaming one
 * separates it from any fold state saved under the old name. The empty archive shows a section
 * with a count of 0.
 */
const PAGES = {
  favorite: { title: '最愛', pages: ['新人手冊'] },
  'project:1': { title: '專案：門市營運', pages: ['茶器目錄', '檔期檢討'] },
  private: { title: '私人', pages: ['讀書筆記', '食譜'] },
  archived: { title: '封存', pages: [] },
};

/**
 * The page name is the React key, so names within one section must differ.
 */
const rowsOf = (pages: readonly string[]) =>
  pages.map((page) => (
    <button key={page} type="button" className={`${SIDEBAR_ITEM_CLASS} ${SIDEBAR_IDLE_CLASS}`}>
      <Icon name="page" className="text-muted" />
      {page}
    </button>
  ));

/**
 * The order and each fold state use separate keys under one prefix: "examples:frame" gives
 * "examples:frame:order" and "examples:frame:private". A section with the key "order" would
 * therefore collide with the saved order.
 */
function Sidebar({ storageKey }: { storageKey: string }) {
  return (
    <>
      <h3 className="px-4 pt-3 pb-1 text-base font-semibold">文檔</h3>
      <SortableSidebarSections
        storageKey={`${storageKey}:order`}
        className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-2"
        sections={Object.entries(PAGES).map(([key, { title, pages }]) => ({
          key,
          // The sortable list supplies the grip, and the fold group places it, so this function is
          // where the two meet.
          render: (grip: ReactNode) => (
            <SidebarFoldGroup
              title={title}
              count={pages.length}
              storageKey={`${storageKey}:${key}`}
              defaultCollapsed={key === 'favorite'}
              grip={grip}
            >
              {rowsOf(pages)}
            </SidebarFoldGroup>
          ),
        }))}
      />
    </>
  );
}

function Frame() {
  // The shell and the sidebar share this prefix; the sidebar adds a suffix to it, so its keys
  // differ from the bare one.
  const storageKey = 'examples:frame';
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className="h-96 border border-line">
      <MainShell
        heading={null}
        storageKey={storageKey}
        defaultWidth={224}
        mobileOpen={isOpen}
        onCloseMobile={() => setIsOpen(false)}
        sidebarClass={APP_LIST_BACKGROUND}
        mainClass={`${APP_MAIN_BACKGROUND} p-4`}
        sidebar={<Sidebar storageKey={storageKey} />}
      >
        <div className={`rounded-xl p-4 ${APP_SECTION_BACKGROUND}`}>主要區域裡的一塊</div>
        <Button variant="outline" className="mt-4 md:hidden" onClick={() => setIsOpen(true)}>
          打開側邊欄
        </Button>
      </MainShell>
    </div>
  );
}

function Reports() {
  const answer: SendContentReport = async () => ({ kind: 'received', words: REPORT_WORDS.received });
  // Being async, this rejects its promise instead of throwing at the caller, just as a failed
  // request would.
  const refuse: SendContentReport = async () => {
    throw new Error('The site cannot be reached.');
  };
  // The function is wrapped in an object because React treats a bare function given to a state
  // setter as an updater and would call it, sending a report at once.
  const [send, setSend] = useState<{ report: SendContentReport } | null>(null);
  const opener = (words: string, report: SendContentReport) => (
    <Button variant="outline" data-keys="Enter" onClick={() => setSend({ report })}>
      {words}
    </Button>
  );
  // Clearing the state unmounts the dialog, so the next opening starts afresh.
  const close = () => setSend(null);
  return (
    <div className="flex gap-2">
      {opener('檢舉訊息', answer)}
      {opener('送不出去的', refuse)}
      {send && (
        <ReportDialog title={REPORT_WORDS.messageTitle} send={send.report} onClose={close} onBlock={close} />
      )}
    </div>
  );
}

function Questions() {
  // `ask` opens the question and `box` is its element, which must be rendered for the question to
  // appear. The answer is discarded here.
  const { ask, box } = useTextQuestion();
  return (
    <>
      <Button
        variant="outline"
        data-keys="Enter"
        onClick={() => void ask({ title: '重新命名', value: '食譜' })}
      >
        重新命名
      </Button>
      {box}
    </>
  );
}

const OFFLINE = {
  isOnline: () => false,
  subscribe: () => () => {},
  // Settles with false after 3000 ms, so a recheck stays pending for three seconds and then still
  // finds no connection.
  recheck: () => new Promise<boolean>((resolve) => setTimeout(() => resolve(false), 3000)),
};

function Offline() {
  return (
    <div className="flex items-center gap-2">
      <ReconnectButton connectivity={OFFLINE} />
      離線，只能閱讀
    </div>
  );
}

/**
 * `satisfies` checks the entries against ExampleGroup while keeping their own narrower type.
 */
export default [
  {
    title: '應用程式的框',
    Examples: Frame,
    isWide: true,
  },
  { title: '檢舉', Examples: Reports },
  { title: '問一行字', Examples: Questions },
  { title: '重新連線', Examples: Offline },
] satisfies ExampleGroup[];
