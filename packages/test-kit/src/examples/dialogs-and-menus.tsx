/*
 * Draws dialogs, notices, menus, popover panels and colour pickers for one example page. Dialogs
 * are opened through a shared opener that hands its child a function to shut it, while most menus
 * are controlled by state in the component that draws them. One list of action rows feeds several
 * menus, whole or in slices. The answers given in dialogs and the menu actions have no effect
 * beyond the state of the examples. Elements with `data-keys` name the key presses that open them.
 */
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { ColourPick } from '@velmora/ui/form/colour-pick';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ActionMenu } from '@velmora/ui/menu/action-menu';
import { ChoiceMenu } from '@velmora/ui/menu/choice-menu';
import { DropdownMenu } from '@velmora/ui/menu/dropdown-menu';
import { DropdownMenuCheck } from '@velmora/ui/menu/dropdown-menu-check';
import { DropdownMenuItem } from '@velmora/ui/menu/dropdown-menu-item';
import { MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS } from '@velmora/ui/menu/dropdown-menu-look';
import { DropdownMenuSub } from '@velmora/ui/menu/dropdown-menu-sub';
import type { MenuReference } from '@velmora/ui/menu/menu-reference';
import { PointMenu } from '@velmora/ui/menu/point-menu';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { SubmenuList } from '@velmora/ui/menu/submenu-list';
import { Alert } from '@velmora/ui/modal/alert';
import { ConfirmDialog, type ConfirmDialogProps } from '@velmora/ui/modal/confirm-dialog';
import { InlineConfirm } from '@velmora/ui/modal/inline-confirm';
import { ModalShell, type ModalShellProps } from '@velmora/ui/modal/modal-shell';
import { TextQuestionDialog } from '@velmora/ui/modal/text-question-dialog';
import { useState, type ReactNode } from 'react';
import type { ExampleGroup } from './example-group';
import { Opener } from './opener';

const ROW = 'flex flex-wrap items-center gap-2';
const COLUMN = 'flex flex-col gap-2';

/**
 * Shows a refused entry above a normal one. The red border and the error text are fixed, so typing
 * a name doesn't remove them. The wide type of `kind` lets its setter be handed straight to the
 * select.
 */
function Fields() {
  const [kind, setKind] = useState<string | number | null | undefined>('password');
  return (
    <div className="flex flex-col gap-4">
      <Label label="名稱" htmlFor="example-credential">
        <TextInput id="example-credential" className="border-danger" placeholder="例如：出貨系統帳號" />
        <StatusText tone="error">請給這個憑證一個名稱。</StatusText>
      </Label>
      <Label label="憑證種類" htmlFor="example-kind">
        <SelectGroup
          id="example-kind"
          value={kind}
          onChange={setKind}
          options={[
            { value: 'password', label: '網站帳號與密碼' },
            { value: 'key', label: 'API 金鑰' },
            { value: 'database', label: '資料庫連線' },
          ]}
        />
        <StatusText size="xs">為了安全，存好的內容不會再拿出來。</StatusText>
      </Label>
    </div>
  );
}

function Dialogs() {
  // Builds one opener with a dialog from the defaults plus `props`. The spread comes after the
  // defaults, and it also copies keys whose value is `undefined`: `footer: undefined` takes the
  // default buttons away, which leaving the key out would not do. The children need the `??`,
  // because content written between the tags wins over `children` from a spread.
  const shell = (words: string, props: Partial<ModalShellProps>) => (
    <Opener words={words}>
      {(shut) => (
        <ModalShell
          title="新增憑證"
          onClose={shut}
          footer={
            <>
              <Button variant="quiet" onClick={shut}>
                取消
              </Button>
              <Button onClick={shut}>儲存</Button>
            </>
          }
          {...props}
        >
          {props.children ?? <Fields />}
        </ModalShell>
      )}
    </Opener>
  );
  // Forty paragraphs make the content long enough to scroll. `at` counts from 0, so the text shows
  // 1 to 40. The index can be the key because the list never changes its order. Two dialogs below
  // share these paragraphs and differ only in `windowScroll`.
  const long = Array.from({ length: 40 }, (_, at) => <p key={at}>第 {at + 1} 行：長的內容怎麼捲動。</p>);
  return (
    <div className={ROW}>
      {shell('表單', {})}
      {shell('沒有標題列', { hideHeader: true, footer: undefined, closesOnBackdrop: true })}
      {shell('卡片自己捲', { title: '更新內容', children: long })}
      {shell('視窗捲動', { title: '更新內容', children: long, windowScroll: true })}
    </div>
  );
}

function Questions() {
  // Works like `shell` above: later props replace the defaults, and `message: undefined` removes
  // the message. Confirming and cancelling both call `shut`, so nothing is carried out, whichever
  // answer is given.
  const question = (words: string, props: Partial<ConfirmDialogProps>) => (
    <Opener words={words}>
      {(shut) => (
        <ConfirmDialog
          open
          title="刪除頻道「門市營運」？"
          message="裡面的訊息和檔案也會刪除，而且沒辦法復原。"
          onConfirm={shut}
          onCancel={shut}
          {...props}
        />
      )}
    </Opener>
  );
  // The busy and the refused question have their state from the start through fixed props, since
  // no request runs here that could lead to it.
  return (
    <div className={ROW}>
      {question('確認', { title: '重新整理頁面？', message: undefined })}
      {question('會失去東西的', { danger: true, confirmLabel: '刪除' })}
      {question('進行中', { danger: true, confirmLabel: '刪除中...', busy: true })}
      {question('被拒絕', { danger: true, confirmLabel: '刪除', error: '刪不掉，請再試一次。' })}
      <Opener words="一行字">
        {(shut) => (
          <TextQuestionDialog title="分支名稱" initialValue="main" testId="example" onAnswer={shut} />
        )}
      </Opener>
    </div>
  );
}

/**
 * Both handlers of the inline question do nothing, so it stays in its row after an answer. The row
 * has a fixed height, which shows whether the question fits into a list line.
 */
function Notes() {
  return (
    <div className={COLUMN}>
      <Alert>改了代號，工作流工具的名字會跟著改。</Alert>
      <Alert tone="warn" title="目前離線">
        只能閱讀，連上線之後再改。
      </Alert>
      <Alert tone="error">存不起來，請再試一次。</Alert>
      <div className="flex h-9 items-center justify-between rounded-md border border-line px-3">
        客訴紀錄
        <InlineConfirm onConfirm={() => {}} onCancel={() => {}} />
      </div>
    </div>
  );
}

/**
 * The order counts, because other examples cut this list by position. `slice(0, 4)` gives the rows
 * from `rename` to the disabled `off`, without a divider; `slice(0, 2)` gives `rename` and `copy`,
 * and `slice(2)` the eight rows from `site` on. A row added near the top shifts all of these.
 */
const ACTIONS: ActionMenuRow[] = [
  { key: 'rename', label: '重新命名', icon: 'pencil' },
  { key: 'copy', label: '複製', icon: 'copy' },
  { key: 'site', label: '在瀏覽器打開', icon: 'link', href: 'https://example.com/' },
  { key: 'off', label: '分享與權限', icon: 'share', disabled: true },
  { divider: true },
  { key: 'look', label: '顯示', heading: true },
  { key: 'wide', label: '寬版', toggle: true, active: true },
  { key: 'outline', label: '大綱', toggle: true },
  { divider: true },
  { key: 'delete', label: '刪除', icon: 'trash', danger: true },
];

/**
 * A string of classes and not a component, because the menus make their trigger button themselves
 * and take only its classes. The `data-[state=open]` parts keep the button looking pressed while
 * its menu is open.
 */
const TRIGGER_CLASS =
  'inline-flex h-7 cursor-pointer items-center gap-1.5 rounded-md px-2 text-muted hover:bg-surface-hover hover:text-ink data-[state=open]:bg-surface-press data-[state=open]:text-ink disabled:opacity-50';

function ActionMenus() {
  const [isOpen, setIsOpen] = useState(false);
  // Holds the point of the last right click, or `null` once the menu is closed. One value gives
  // both whether there is a menu and where it goes.
  const [at, setAt] = useState<{ x: number; y: number } | null>(null);
  const [filter, setFilter] = useState<'open' | 'shut'>('open');
  // The keys are on spans around the menus, since the buttons are made inside them. The area for
  // the right click has no keys, so a run that only follows `data-keys` doesn't open its menu.
  return (
    <div className={ROW}>
      <span data-keys="Enter ArrowDown">
        <ActionMenu
          open={isOpen}
          onOpenChange={setIsOpen}
          trigger={<Icon name="more" />}
          triggerLabel="更多"
          triggerClassName={TRIGGER_CLASS}
          rows={ACTIONS}
          footer={<p className="px-3 py-1 text-xs text-muted">林雨晴在昨天改過</p>}
        />
      </span>
      <div
        className="rounded-md border border-dashed border-edge px-3 py-1.5 text-muted"
        onContextMenu={(event) => {
          // Without this the browser would open its own context menu as well. `clientX` and
          // `clientY` count from the corner of the viewport, not of the page, so they don't
          // include scrolling.
          event.preventDefault();
          setAt({ x: event.clientX, y: event.clientY });
        }}
      >
        在這裡按右鍵
      </div>
      <PointMenu at={at} onClose={() => setAt(null)} rows={ACTIONS.slice(0, 4)} />
      <span data-keys="Enter ArrowDown">
        <ChoiceMenu
          value={filter}
          onValueChange={setFilter}
          choices={[
            { value: 'open', label: '未封存' },
            { value: 'shut', label: '已封存', detail: '只能讀' },
          ]}
          trigger={
            <>
              <Icon name="filter" />
              篩選
            </>
          }
          triggerClassName={TRIGGER_CLASS}
          tooltip="要看哪些對話"
          footer={{ label: '管理封存', onSelect: () => {} }}
          contentClassName="w-40"
        />
      </span>
      <span data-keys="Enter">
        <ChoiceMenu
          value={null}
          onValueChange={() => {}}
          choices={[]}
          emptyText="還沒有分支"
          trigger="分支"
          triggerClassName={TRIGGER_CLASS}
        />
      </span>
    </div>
  );
}

function Panels() {
  const [isOpen, setIsOpen] = useState(false);
  // The element the menu hangs on, or `undefined` while it is closed. Because `open` is derived
  // from it, the menu can't be open without an element to hang on.
  const [list, setList] = useState<MenuReference>();
  const [wraps, setWraps] = useState(true);
  const row = `${MENU_ROW_CLASS} ${MENU_ROW_HOVER_CLASS}`;
  // The second button toggles its menu: the first click stores the button itself through
  // `currentTarget`, the next one puts back `undefined`. `onOpenChange` therefore acts on closing
  // only, as it has no element to open with. `inside` finds the same button by its `data-list`
  // attribute, so the attribute and the selector must change together. Of the menu rows only the
  // one for wrapping changes state, and its check follows `wraps`.
  return (
    <div className={ROW}>
      <PopoverPanel
        open={isOpen}
        onOpenChange={setIsOpen}
        trigger={
          <Button variant="outline" data-keys="Enter ArrowRight">
            旁邊有選單的面板
          </Button>
        }
        align="start"
        sideOffset={4}
        className="w-52 py-1"
      >
        <SubmenuList
          active={isOpen}
          rowClassName="h-8 cursor-pointer px-3 -outline-offset-2 hover:bg-surface-hover data-[state=open]:bg-surface-press"
          groups={[
            { key: 'account', label: '帳號', rows: ACTIONS.slice(0, 2) },
            { key: 'workspace', label: '工作空間', rows: ACTIONS.slice(2) },
            { key: 'more', label: '更多內容', rows: ACTIONS.slice(0, 4) },
          ]}
        />
      </PopoverPanel>
      <Button
        variant="outline"
        data-list
        data-keys="Enter"
        onClick={(event) => setList(list ? undefined : event.currentTarget)}
      >
        不拿焦點的選單
      </Button>
      <DropdownMenu
        open={list !== undefined}
        onOpenChange={(open) => !open && setList(undefined)}
        reference={list}
        align="start"
        title="欄位"
        inside={['[data-list]']}
        className="w-48"
      >
        <DropdownMenuItem className={row}>
          <DropdownMenuCheck checked={false} />
          凍結欄位
        </DropdownMenuItem>
        <DropdownMenuSub label="統計數據" checked className="w-32">
          <DropdownMenuItem className={row}>總和</DropdownMenuItem>
          <DropdownMenuItem className={row}>平均</DropdownMenuItem>
        </DropdownMenuSub>
        <DropdownMenuItem className={row} onSelect={() => setWraps(!wraps)}>
          <DropdownMenuCheck checked={wraps} />
          允許換行
        </DropdownMenuItem>
        <DropdownMenuItem disabled className={row}>
          <DropdownMenuCheck checked={false} />
          隱藏欄位
        </DropdownMenuItem>
      </DropdownMenu>
    </div>
  );
}

/**
 * All three pickers share one colour, so a choice in one shows in the others too. The starting
 * colour is also the first preset, so the list opens with a colour that is already chosen.
 */
function Colours() {
  const [colour, setColour] = useState('#1b6569');
  const presets = ['#1b6569', '#8b3558', '#96450f', '#41804a', '#1b5299', '#825ea8', '#333333'];
  return (
    <div className={ROW}>
      <ColourPick label="筆刷顏色" value={colour} onChange={setColour} presets={presets} data-keys="Enter" />
      <ColourPick label="框線顏色" value={colour} onChange={setColour} />
      <ColourPick label="停用" value={colour} onChange={setColour} disabled />
    </div>
  );
}

/**
 * The return type checks each group, so the list below needs no `satisfies`. `isWide` is left out,
 * which puts every group of this page in a single column.
 */
const groupOf = (title: string, Examples: () => ReactNode): ExampleGroup => ({ title, Examples });

/**
 * The page uses the titles as React keys, so two groups in this list must not share one.
 */
export default [
  groupOf('對話框', Dialogs),
  groupOf('問題', Questions),
  groupOf('提示', Notes),
  groupOf('動作與選擇', ActionMenus),
  groupOf('面板與旁邊的選單', Panels),
  groupOf('顏色', Colours),
];
