/*
 * Shows the shared UI controls as small React components, gathered into titled groups by the
 * default export. Where a control should respond, its value lives in local state, so a group works
 * on its own and returns to the same starting values after a remount. Controls meant to hold one
 * look get fixed values instead, with an empty handler or none. The tooltip group is the only one
 * with an effect of its own: it sends pointer events after mounting.
 */
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Card, StatCard } from '@velmora/ui/card/card';
import { CollapsibleCard } from '@velmora/ui/card/collapsible-card';
import { CardRadioGroup } from '@velmora/ui/form/choices/card-radio-group';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import { CheckboxWithNote } from '@velmora/ui/form/choices/checkbox-with-note';
import { FloatingEditBox } from '@velmora/ui/form/text-box/floating-edit-box';
import { InputGroup, InputGroupText } from '@velmora/ui/form/input-group';
import { KeyValueInput } from '@velmora/ui/form/text-box/key-value-input';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { SecretInput } from '@velmora/ui/form/text-box/secret-input';
import { Slider } from '@velmora/ui/form/slider';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import { SidebarNav } from '@velmora/ui/navigation/sidebar-nav';
import { JdenticonAvatar } from '@velmora/ui/status/jdenticon-avatar';
import { UsageMeter } from '@velmora/ui/status/meter';
import { OutputBox } from '@velmora/ui/status/output-box';
import { Pill, ReadonlyBadge } from '@velmora/ui/status/pill';
import { Skeleton, SkeletonBar } from '@velmora/ui/status/skeleton';
import { Spinner } from '@velmora/ui/status/spinner';
import { UnsavedMark } from '@velmora/ui/status/unsaved-mark';
import { FormPaneNote, FormPaneTitle, FormRail, FormRailPane } from '@velmora/ui/tabs/form-rail';
import { SegmentedTabs } from '@velmora/ui/tabs/segmented-tabs';
import { TabRail, TabRailPanel } from '@velmora/ui/tabs/tab-rail';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useEffect, useRef, useState, type ReactNode } from 'react';
import type { ExampleGroup } from './example-group';

const ROW = 'flex flex-wrap items-center gap-2';
const COLUMN = 'flex flex-col gap-2';

/**
 * Each pair holds a variant and the words on its button. The variant also serves as the React key,
 * so it may appear only once in this list.
 */
const VARIANTS: [ButtonProps['variant'], string][] = [
  ['primary', '儲存'],
  ['outline', '加入'],
  ['quiet', '取消'],
  ['danger', '刪除'],
  ['danger-outline', '刪除 AI Agent'],
  ['primary-outline', '邀請成員'],
  ['run', '執行'],
];

/**
 * Kept apart from the list above because these text-like variants are laid out in a row with wider
 * gaps.
 */
const LINKS: [ButtonProps['variant'], string][] = [
  ['link', '重新整理'],
  ['muted-link', '編輯'],
  ['danger-link', '刪除角色'],
];

/**
 * The two lists cover the variants at their default size. The last row is written out by hand
 * because it varies other props: disabled, size, and an icon beside the words.
 */
function Buttons() {
  return (
    <div className={COLUMN}>
      <div className={ROW}>
        {VARIANTS.map(([variant, words]) => (
          <Button key={variant} variant={variant}>
            {words}
          </Button>
        ))}
      </div>
      <div className="flex items-center gap-4">
        {LINKS.map(([variant, words]) => (
          <Button key={variant} variant={variant}>
            {words}
          </Button>
        ))}
      </div>
      <div className={ROW}>
        <Button disabled>儲存</Button>
        <Button disabled variant="outline">
          加入
        </Button>
        <Button size="toolbar" variant="outline">
          再試一次
        </Button>
        <Button size="toolbar" variant="quiet">
          <Icon name="plus" />
          新增
        </Button>
        <Button size="title-bar">更新</Button>
      </div>
    </div>
  );
}

/**
 * `data-pseudo` holds the names of CSS states separated by spaces, such as "hover active", so one
 * button can be marked with several states at once. The same button is repeated with different
 * marks to allow comparison side by side. Nothing here has a click handler or state, so the group
 * looks the same on every render.
 */
function PointedAt() {
  return (
    <div className={COLUMN}>
      <div className={ROW}>
        <Button data-pseudo="hover">儲存</Button>
        <Button data-pseudo="hover" variant="outline">
          加入
        </Button>
        <Button data-pseudo="hover active" variant="outline">
          加入
        </Button>
        <Button data-pseudo="focus focus-visible" variant="outline">
          加入
        </Button>
        <Button data-pseudo="hover" variant="quiet">
          取消
        </Button>
        <Button data-pseudo="hover" variant="danger">
          刪除
        </Button>
        <Button data-pseudo="hover" variant="danger-outline">
          刪除
        </Button>
        <Button data-pseudo="hover" variant="primary-outline">
          邀請
        </Button>
        <Button data-pseudo="hover" variant="run">
          執行
        </Button>
      </div>
      <TooltipBox>
        <div className={ROW}>
          <IconButton label="改名" data-tip="改名">
            <Icon name="pencil" />
          </IconButton>
          <IconButton data-pseudo="hover" label="改名" data-tip="改名">
            <Icon name="pencil" />
          </IconButton>
          <IconButton data-pseudo="hover active" label="改名" data-tip="改名">
            <Icon name="pencil" />
          </IconButton>
          <IconButton data-pseudo="hover" tone="danger" label="刪除" data-tip="刪除">
            <Icon name="trash" />
          </IconButton>
          <IconButton data-pseudo="hover" tone="warning" label="封存" data-tip="封存">
            <Icon name="archive" />
          </IconButton>
          <IconButton data-pseudo="focus focus-visible" label="改名" data-tip="改名">
            <Icon name="pencil" />
          </IconButton>
          <IconButton aria-pressed label="釘選" data-tip="釘選">
            <Icon name="pin" />
          </IconButton>
          <IconButton disabled label="改名" data-tip="唯讀的表不能改名">
            <Icon name="pencil" />
          </IconButton>
        </div>
      </TooltipBox>
      <div className={ROW}>
        <CreateRoundButton label="新增文檔" />
        <CreateRoundButton label="新增文檔" data-pseudo="hover" />
        <CreateRoundButton label="新增文檔" data-pseudo="focus focus-visible" />
        <CreateRoundButton label="新增文檔" blockedBy="目前離線，只能閱讀。" />
        <DisabledTooltip content="先選一個專案">
          <Button disabled variant="outline">
            停用的按鈕有理由
          </Button>
        </DisabledTooltip>
      </div>
    </div>
  );
}

function Choices() {
  // Three controls share this value: the first checkbox shows its opposite, the second shows it
  // directly, and so does the checkbox with a note. It starts true, so 甲 is empty and 乙 is ticked.
  // Ticking 甲 passes true, which stores false, and 乙 and the noted checkbox clear together.
  const [ticked, setTicked] = useState(true);
  // Works like `ticked`, but for the toggles: the first is inverted, while the second and the one
  // with a note follow it directly. The disabled toggles have fixed values and empty handlers, so
  // they take no part.
  const [isOn, setIsOn] = useState(true);
  // Holds exactly one option value. It must match a `value` in the options below for a choice to
  // be shown, and it starts on "day" because "month" is disabled.
  const [often, setOften] = useState('day');
  // An array, since several days can be chosen together. The "red" option sits in the same list
  // and differs only in the classes it takes when active.
  const [days, setDays] = useState(['mon']);
  return (
    <div className="flex flex-col gap-4">
      <div className={ROW}>
        <Checkbox checked={!ticked} onCheckedChange={(next) => setTicked(!next)} aria-label="甲" />
        <Checkbox checked={ticked} onCheckedChange={setTicked} aria-label="乙" />
        <Checkbox checked="mixed" aria-label="全選" />
        <Checkbox checked data-pseudo="focus focus-visible" aria-label="丙" />
        <Checkbox checked={false} disabled aria-label="丁" />
        <Checkbox checked disabled aria-label="戊" />
        <Checkbox checked="mixed" disabled aria-label="己" />
        <span className="w-3" />
        <Toggle pressed={!isOn} onPressedChange={(next) => setIsOn(!next)} aria-label="甲" />
        <Toggle pressed={isOn} onPressedChange={setIsOn} aria-label="乙" />
        <Toggle pressed={false} disabled onPressedChange={() => {}} aria-label="丙" />
        <Toggle pressed disabled onPressedChange={() => {}} aria-label="丁" />
      </div>
      <RadioGroup
        aria-label="多久一次"
        value={often}
        onValueChange={setOften}
        options={[
          { value: 'day', label: '每天' },
          { value: 'week', label: '每週' },
          { value: 'month', label: '每月', disabled: true, tooltip: '專業版才有' },
        ]}
      />
      <CheckboxGroup
        aria-label="哪幾天"
        value={days}
        onValueChange={setDays}
        options={[
          { value: 'mon', label: '週一' },
          { value: 'tue', label: '週二' },
          { value: 'red', label: '急件', activeClass: 'border-danger bg-danger-wash text-danger-ink' },
        ]}
      />
      <CheckboxWithNote
        checked={ticked}
        onCheckedChange={setTicked}
        title="成員可以邀請其他人"
        note="關掉之後，只有管理員能送出邀請。"
      />
      <ToggleWithNote
        pressed={isOn}
        onPressedChange={setIsOn}
        title="新訊息有聲音"
        note="只在視窗不在前面的時候。"
      />
    </div>
  );
}

function Boxes() {
  // The setter is handed straight to TextInput, which also has a number form, as the amount box
  // below shows; hence the state accepts both types.
  const [words, setWords] = useState<string | number>('出貨系統帳號');
  // The \n is a real line break, so the text fills exactly the two rows given to the text area.
  const [text, setText] = useState('兩行字\n放在這裡。');
  // Only the second box and the text area are tied to state. The others get a fixed value or none,
  // because they show a look: empty, wrong, disabled, secret or grouped.
  return (
    <div className={COLUMN}>
      <TextInput placeholder="例如：出貨系統帳號" aria-label="空的" />
      <TextInput value={words} onChange={setWords} data-pseudo="focus" aria-label="有焦點" />
      <TextInput className="border-danger" aria-invalid aria-label="有錯" />
      <TextInput value="停用的內容" disabled aria-label="停用" />
      <Textarea value={text} onChange={setText} rows={2} aria-label="多行" />
      <SecretInput value="secret" aria-label="金鑰" />
      <InputGroup>
        <InputGroupText>NT$</InputGroupText>
        <TextInput number value={1200} aria-label="金額" />
        <TextInput placeholder="備註" aria-label="備註" />
      </InputGroup>
    </div>
  );
}

function Fields() {
  // Typing changes only this value. The red border and the error message below are fixed, so they
  // stay in view even after a name is entered.
  const [name, setName] = useState<string | number>('');
  // Each `htmlFor` must equal the `id` of its input, or a click on the label would not reach the
  // box. Ids are shared by the whole page, so an example in another group needs an id of its own.
  return (
    <div className="flex flex-col gap-4">
      <Label label="名稱" htmlFor="example-name" required>
        <TextInput
          id="example-name"
          value={name}
          onChange={setName}
          className="border-danger"
          placeholder="例如：出貨系統帳號"
        />
        <StatusText tone="error">請給這個憑證一個名稱。</StatusText>
      </Label>
      <Label label="電子郵件網域" htmlFor="example-domain" aside={<Pill>選填</Pill>}>
        <TextInput id="example-domain" placeholder="example.com" />
        <StatusText size="xs">留空表示不自動加入。</StatusText>
      </Label>
      <StatusText tone="warning">這個月的點數快用完了。</StatusText>
      <StatusText>讀取中…</StatusText>
    </div>
  );
}

/**
 * The names in the avatar list double as React keys and must stay distinct. The smaller avatar
 * repeats a name without a clash because it stands outside that list; it shows the same person at
 * a second size.
 */
function Marks() {
  return (
    <div className="flex flex-col items-start gap-3">
      <div className={ROW}>
        <Pill>門市營運</Pill>
        <Pill tone="amber">沒有回應</Pill>
        <ReadonlyBadge />
        <Pill>12</Pill>
        <UnsavedMark />
      </div>
      <div className={ROW}>
        {['林雨晴', '陳宇', '王潔', ''].map((name) => (
          <JdenticonAvatar key={name} name={name} className="size-8" />
        ))}
        <JdenticonAvatar name="林雨晴" size={20} className="size-5" />
      </div>
      <div className={ROW}>
        <Spinner size="3.5" tone="quiet" />
        <span className="text-muted">讀取中…</span>
        <Spinner size="5" />
        <Spinner />
      </div>
    </div>
  );
}

/**
 * `at` tells each bar its place in the row, from 0 to 2. The list never changes order, so the
 * place can also serve as the key.
 */
function Loading() {
  return (
    <div className="flex flex-col gap-3">
      {[0, 1, 2].map((at) => (
        <SkeletonBar key={at} at={at} />
      ))}
      <Skeleton rows={2} />
    </div>
  );
}

/**
 * `percent`, `full` and `words` are passed separately and must agree by hand: 62 goes with false
 * and "62%", 100 with true and "100%". The output text is a string inside braces because plain JSX
 * text would lose its line breaks and the leading spaces of its third line.
 */
function Meters() {
  return (
    <div className="flex flex-col gap-3">
      <UsageMeter percent={62} full={false} words="已使用 62%" data-test="points" />
      <UsageMeter percent={100} full words="已使用 100%" data-test="room" />
      <OutputBox>
        {'$ npm test\n✓ 12 件都通過\n  一行很長很長很長很長很長很長很長很長很長很長很長很長很長很長的字'}
      </OutputBox>
    </div>
  );
}

function Segmented() {
  // The union lists the values a tab may have, so a misspelled starting value is a type error. The
  // counts of 3 and 120 put a short and a long number next to each other.
  const [tab, setTab] = useState<'inside' | 'customers'>('inside');
  // Separate from `tab`, so changing the upper tabs leaves the rail where it is. A panel belongs
  // to a tab through an equal `value`.
  const [rail, setRail] = useState<'project' | 'members' | 'roles'>('project');
  return (
    <div className="flex flex-col gap-4">
      <div className="w-64">
        <SegmentedTabs
          label="對話的種類"
          value={tab}
          onValueChange={setTab}
          tabs={[
            { value: 'inside', label: '內部', count: 3 },
            { value: 'customers', label: '客戶', count: 120 },
          ]}
        />
      </div>
      <TabRail
        label="專案設定"
        testPrefix="project-tab"
        value={rail}
        onValueChange={setRail}
        tabs={[
          { value: 'project', label: '專案' },
          { value: 'members', label: '成員' },
          { value: 'roles', label: '角色' },
        ]}
      >
        <TabRailPanel value="project">
          <p className="py-3">專案的內容</p>
        </TabRailPanel>
        <TabRailPanel value="members">
          <p className="py-3">成員的內容</p>
        </TabRailPanel>
      </TabRail>
    </div>
  );
}

function Sidebar() {
  // One value marks the current row across both groups, so row values must be unique in the whole
  // sidebar and not just within their group.
  const [row, setRow] = useState('project');
  // The fixed width matters: it is what makes the longest label too long for its row. The counts
  // include 0 as well as a row with no count at all, which are two different cases.
  return (
    <div className="w-56 rounded-md bg-surface-4 p-2">
      <SidebarNav
        value={row}
        onPick={setRow}
        groups={[
          {
            title: '帳號',
            items: [
              { value: 'look', label: '偏好' },
              { value: 'news', label: '通知', count: 0 },
            ],
          },
          {
            title: '工作空間',
            icon: 'gear',
            items: [
              { value: 'project', label: '專案', count: 4 },
              { value: 'long', label: '名字長到放不下的那一個很長的專案', count: 4 },
            ],
          },
        ]}
      />
    </div>
  );
}

function Rail() {
  // Picking a tab stores its value here, and the pane with the same value is the one that belongs
  // to it. A new tab needs its value added to this union, to the tabs and to a pane.
  const [pane, setPane] = useState<'base' | 'skills'>('base');
  return (
    <div className="flex h-56 rounded-md border border-line">
      <FormRail
        label="AI Agent 的設定"
        testPrefix="agent-tab"
        value={pane}
        onValueChange={setPane}
        tabs={[
          { value: 'base', label: '基本', icon: <Icon name="ai" /> },
          { value: 'skills', label: '技能', icon: <Icon name="star" />, count: 3 },
        ]}
      >
        <div className="min-w-0 flex-1 p-4">
          <FormRailPane value="base">
            <FormPaneTitle>基本</FormPaneTitle>
            <FormPaneNote>名稱和它說話的樣子。</FormPaneNote>
          </FormRailPane>
          <FormRailPane value="skills">
            <FormPaneTitle>技能</FormPaneTitle>
          </FormRailPane>
        </div>
      </FormRail>
    </div>
  );
}

function Values() {
  // Must start within the slider's range of 10 to 200.
  const [size, setSize] = useState(40);
  // The type admits null because the setter is passed directly as `onChange`, so whatever the
  // input reports is stored as it is. The second input has a fixed pair and an empty handler, so
  // editing the first never changes it.
  const [pairs, setPairs] = useState<Record<string, string> | null>({ Authorization: 'Bearer …' });
  return (
    <div className="flex flex-col gap-4">
      <Slider value={size} onChange={setSize} min={10} max={200} label="大小" />
      <KeyValueInput value={pairs} onChange={setPairs} />
      <KeyValueInput value={{ Accept: 'text/plain' }} onChange={() => {}} disabled />
    </div>
  );
}

function Cards() {
  // Stores the key of the picked card, not the card object. The items are created anew on each
  // render, so a stored object would no longer be identical to any of them, whereas the key still
  // matches through `itemKey`.
  const [picked, setPicked] = useState('here');
  return (
    <div className={COLUMN}>
      <StatCard label="這個月的對話" value="1,284" note="比上個月多 12%" />
      <Card>一張普通的卡片</Card>
      <CardRadioGroup
        label="在哪裡執行"
        items={[
          { key: 'here', words: '這台電腦' },
          { key: 'cloud', words: '雲端' },
        ]}
        itemKey={(item) => item.key}
        value={picked}
        onPick={(item) => setPicked(item.key)}
        className="flex gap-2"
        cardClassName={(isPicked) =>
          `flex-1 cursor-pointer rounded-xl border p-3 ${isPicked ? 'border-primary bg-primary-wash text-primary-ink' : 'border-edge hover:bg-surface-hover'}`
        }
        renderCard={(item) => item.words}
      />
    </div>
  );
}

function FoldableCards() {
  // Controls only the first card, whose label for the fold button switches with it. The other
  // cards are fixed at closed.
  const [isOpen, setIsOpen] = useState(true);
  // Shared props for all the cards. They are spread first, so props written after them win: the
  // first card replaces both the empty `onOpenChange` and the label. With the spread last, the
  // empty handler would win and that card could not be folded.
  const card = { onOpenChange: () => {}, foldable: true, foldLabel: '展開這一列' };
  return (
    <div className="flex flex-col gap-3">
      <CollapsibleCard
        {...card}
        open={isOpen}
        onOpenChange={setIsOpen}
        foldLabel={isOpen ? '收合這一列' : '展開這一列'}
        header={<span className="flex-1">打開的卡片</span>}
      >
        <Label label="名稱" htmlFor="example-card-name">
          <TextInput id="example-card-name" />
        </Label>
      </CollapsibleCard>
      <CollapsibleCard {...card} open={false} header={<span className="flex-1">收起的卡片</span>} />
      <CollapsibleCard {...card} open={false} hidden header={<span className="flex-1">隱藏的欄位</span>} />
      <CollapsibleCard {...card} open={false} dragging header={<span className="flex-1">正在拖曳</span>} />
      <CollapsibleCard
        {...card}
        open={false}
        dropTarget
        header={<span className="flex-1">放在這之前</span>}
      />
    </div>
  );
}

function Rows() {
  // Shared by the first two rows, the second inverted, so exactly one of them is ticked at any
  // time. Unticking 模型甲 therefore ticks 模型乙, and the other way round.
  const [ticked, setTicked] = useState(true);
  // The box asks for changes through `onOpenChange`, and this value decides whether it is open.
  const [isOpen, setIsOpen] = useState(false);
  // Both the button face and the text area read this value, so each keystroke is stored at once
  // and there is no separate draft to save or cancel.
  const [words, setWords] = useState('按一下就能改');
  return (
    <div className={COLUMN}>
      <div>
        <CheckRow checked={ticked} onCheckedChange={setTicked}>
          模型甲
        </CheckRow>
        <CheckRow checked={!ticked} onCheckedChange={(next) => setTicked(!next)} data-pseudo="hover">
          模型乙
        </CheckRow>
        <CheckRow checked disabled>
          不能改的模型
        </CheckRow>
      </div>
      <FloatingEditBox
        open={isOpen}
        onOpenChange={setIsOpen}
        face={
          <button type="button" className="rounded-md border border-line px-2.5 py-1.5 text-left">
            {words}
          </button>
        }
        label="改這一格"
        testId="example-edit-box"
      >
        <textarea
          aria-label="這一格"
          value={words}
          onChange={(event) => setWords(event.currentTarget.value)}
          className="px-2.5 py-1.5 outline-none"
        />
      </FloatingEditBox>
    </div>
  );
}

/** All tooltips are open at once, as if a pointer rested on each button. */
function Tips() {
  // Only direct children of this element get the event. `mouseenter` does not bubble, so a wrapper
  // added around the buttons would receive it in their place and the tooltips inside would miss
  // it.
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Each tooltip listens for the pointer only after its second render, so an event sent now would be lost.
    const frame = requestAnimationFrame(() => {
      // React derives its own onMouseEnter from other mouse events, so this one reaches only
      // listeners added to the DOM element itself. The ref is set by now, because effects run
      // after React has attached the elements.
      for (const tipped of row.current!.children) tipped.dispatchEvent(new MouseEvent('mouseenter'));
    });
    // If the group unmounts before the frame, the ref is null again and the loop would throw.
    // Cancelling also keeps the events from being sent twice when Strict Mode repeats the effect.
    return () => cancelAnimationFrame(frame);
  }, []);
  return (
    <div ref={row} className="flex items-end justify-around pt-10">
      <Tooltip content="改名">
        <IconButton>
          <Icon name="pencil" />
        </IconButton>
      </Tooltip>
      <DisabledTooltip content="目前離線，只能閱讀">
        <Button disabled>儲存</Button>
      </DisabledTooltip>
      <Tooltip content={['林雨晴', '陳宇']}>
        <Button variant="outline">兩個人</Button>
      </Tooltip>
    </div>
  );
}

/**
 * Passes the component itself without calling it, so its hooks run only when React renders it.
 * `isWide` is not set for any group made here.
 */
const groupOf = (title: string, Examples: () => ReactNode): ExampleGroup => ({ title, Examples });

/**
 * A component becomes part of the examples only by being listed here. The array sets the order of
 * the groups, which differs from the order of the functions above: the tooltips are declared last
 * but stand seventh.
 */
export default [
  groupOf('按鈕', Buttons),
  groupOf('指向、按住、焦點', PointedAt),
  groupOf('勾選與開關', Choices),
  groupOf('輸入', Boxes),
  groupOf('欄位', Fields),
  groupOf('標記、人、轉圈', Marks),
  groupOf('提示框', Tips),
  groupOf('載入', Loading),
  groupOf('量表與輸出', Meters),
  groupOf('卡片', Cards),
  groupOf('分頁', Segmented),
  groupOf('側欄', Sidebar),
  groupOf('表單側軌', Rail),
  groupOf('數值', Values),
  groupOf('可勾的列、浮動編輯框', Rows),
  groupOf('可收合的卡片', FoldableCards),
];
