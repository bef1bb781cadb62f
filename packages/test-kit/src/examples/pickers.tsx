/*
 * Draws the selects, comboboxes, chip inputs and drag lists in their different states. Small
 * wrappers such as Select and Chips hold the value in local state and pass other props through, so
 * one line describes a case and the control still responds. The lists of options are shared
 * between the groups. The data-keys and data-pseudo attributes mark the keys to press and the
 * state to show for an example.
 */
import { movedItems } from '@velmora/core/drag/drag-list';
import type { MaybePicked, PickerOption, PickerValue } from '@velmora/core/form/picker-option';
import { icons } from '@velmora/core/look/icons';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { createDragState } from '@velmora/ui/drag/drag-state';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import { useDragList, type DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { useDragSource } from '@velmora/ui/drag/use-drag-source';
import { useDropZone } from '@velmora/ui/drag/use-drop-zone';
import type { ChipsInputChip } from '@velmora/ui/form/chips/chip-item';
import { ChipsInput, ShownChips, type ChipsInputProps } from '@velmora/ui/form/chips/chips-input';
import {
  ComboboxMultiSelect,
  type ComboboxMultiSelectProps,
} from '@velmora/ui/form/combobox/combobox-multi-select';
import { ComboboxSelect, type ComboboxSelectProps } from '@velmora/ui/form/combobox/combobox-select';
import { InputGroup, InputGroupText } from '@velmora/ui/form/input-group';
import { SelectGroup, type SelectGroupProps } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useState } from 'react';
import type { ExampleGroup } from './example-group';

const COLUMN = 'flex flex-col gap-2';

/**
 * The default options of Select. Each has a pillClass, which the options in PEOPLE and MODELS
 * lack.
 */
const STAGES: PickerOption[] = [
  { value: 'urgent', label: '急件', pillClass: 'bg-petal-pink-wash text-ink' },
  { value: 'packing', label: '備貨中', pillClass: 'bg-petal-orange-wash text-ink' },
  { value: 'sent', label: '已出貨', pillClass: 'bg-petal-blue-wash text-ink' },
];

/**
 * Values are numbers, so a start value must be a number too: 1, not "1". The third person is
 * disabled, and the last has a long label for narrow boxes.
 */
const PEOPLE: PickerOption[] = [
  { value: 1, label: '林雨晴', hint: 'yu@velmora.example' },
  { value: 2, label: '陳宇', hint: 'chen@velmora.example' },
  { value: 3, label: '王潔', hint: 'jie@velmora.example', disabled: true },
  { value: 4, label: '門市營運的共用信箱', hint: 'stores@velmora.example' },
];

/**
 * Mixes options with and without a group, description, icon or tags, and ends with a disabled one,
 * so a single list shows every kind of row.
 */
const MODELS: PickerOption[] = [
  { value: '', label: '跟隨專案', iconHtml: icons.settings },
  {
    value: 'fast',
    label: '快速',
    iconHtml: icons.play,
    description: '回得快，適合日常的問題',
    group: '一般',
    tags: ['看圖'],
  },
  {
    value: 'deep',
    label: '深入',
    description: '想得久，適合要查證的工作',
    group: '一般',
    iconHtml: icons.sparkles,
  },
  { value: 'own', label: '自己的金鑰', iconHtml: icons.lock, group: '其他', disabled: true },
];

/**
 * A long list for scrolling. Values run from 0 to 499 and labels from 10001 to 10500, so the start
 * value 3 in OpenLists is order 10004.
 */
const ROWS: PickerOption[] = Array.from({ length: 500 }, (_, at) => ({
  value: at,
  label: `訂單 ${10_001 + at}`,
}));

/**
 * Options and label stand before the spread, so a case can replace them; value and onChange stand
 * after it, so the state always stays in charge. start is taken out of the props because it only
 * seeds the state and isn't a prop of SelectGroup.
 */
function Select({ start = null, ...rest }: Partial<SelectGroupProps> & { start?: MaybePicked }) {
  const [value, setValue] = useState<MaybePicked>(start);
  return <SelectGroup options={STAGES} aria-label="狀態" {...rest} value={value} onChange={setValue} />;
}

/**
 * Works like Select, but with people as the default options and searchHints on, so the addresses
 * in the hints take part in the search unless a case turns that off.
 */
function Combobox({ start = null, ...rest }: Partial<ComboboxSelectProps> & { start?: MaybePicked }) {
  const [value, setValue] = useState<MaybePicked>(start);
  return (
    <ComboboxSelect
      options={PEOPLE}
      aria-label="負責人"
      searchHints
      {...rest}
      value={value}
      onChange={setValue}
    />
  );
}

/**
 * The state is a list, and an empty list, not null, means that nothing is picked.
 */
function MultiSelect({ start = [], ...rest }: Partial<ComboboxMultiSelectProps> & { start?: PickerValue[] }) {
  const [value, setValue] = useState(start);
  return (
    <ComboboxMultiSelect options={PEOPLE} aria-label="成員" {...rest} value={value} onChange={setValue} />
  );
}

/**
 * The plain text box comes first so that the height and border of the selects can be compared with
 * it. The rest cover a long label in a narrow box, an invalid and a disabled state, an empty list
 * of options, and a select joined to a text box.
 */
function Selects() {
  return (
    <div className={COLUMN}>
      <TextInput aria-label="比一比" value="一般的輸入框" />
      <Select />
      <Select options={MODELS} start="deep" />
      <Select data-pseudo="focus" options={PEOPLE} start={1} />
      <Select start="sent" clearable />
      <Select options={PEOPLE} start={4} clearable className="w-40" />
      <Select className="border-danger" aria-invalid />
      <Select start="packing" disabled />
      <Select options={[]} />
      <InputGroup>
        <Select options={STAGES} start="sent" className="w-28" />
        <TextInput aria-label="單號" placeholder="單號" />
      </InputGroup>
    </div>
  );
}

/**
 * Starts with the same plain text box as Selects for comparison. The stages and models show how
 * coloured pills and icons look in a box that normally lists people.
 */
function Comboboxes() {
  return (
    <div className={COLUMN}>
      <TextInput aria-label="比一比" value="一般的輸入框" />
      <Combobox />
      <Combobox start={2} />
      <Combobox data-pseudo="focus" start={1} />
      <Combobox options={STAGES} start="sent" clearable />
      <Combobox options={MODELS} start="deep" clearable />
      <Combobox start={1} disabled />
      <InputGroup>
        <InputGroupText>交給</InputGroupText>
        <Combobox start={2} />
      </InputGroup>
    </div>
  );
}

/**
 * The third case has all four people picked, including the disabled one, so it shows a picked
 * value that can't be chosen from the list.
 */
function MultiSelects() {
  return (
    <div className={COLUMN}>
      <MultiSelect />
      <MultiSelect start={[1, 2]} />
      <MultiSelect start={[1, 2, 3, 4]} data-pseudo="focus" />
      <MultiSelect start={[2]} disabled />
    </div>
  );
}

/** Each list is opened for a separate picture. */
function OpenLists() {
  // Keys are set on a wrapper around each control, one sequence per list. Enter opens the list and
  // the remaining keys act inside it: End goes far down the 500 rows, and "q" occurs in no label
  // or hint in PEOPLE, so it shows a search without a literal match.
  return (
    <div className={COLUMN}>
      <div data-keys="Enter">
        <Select options={MODELS} start="fast" note="只有管理員能改這個專案的模型。" />
      </div>
      <div data-keys="Enter ArrowDown">
        <Select start="urgent" />
      </div>
      <div data-keys="Enter">
        <Combobox start={2} />
      </div>
      <div data-keys="Enter End">
        <Combobox options={ROWS} start={3} />
      </div>
      <div data-keys="Enter Enter ArrowDown Enter">
        <MultiSelect />
      </div>
      <div data-keys="Enter q">
        <Combobox />
      </div>
    </div>
  );
}

/**
 * The label is also the id, which is what lets Chips spot a duplicate by comparing ids with the
 * typed text.
 */
const CHIPS: ChipsInputChip[] = ['出貨', '退貨', '等客戶回覆', '月底前', '門市', '倉庫'].map((label) => ({
  id: label,
  label,
}));

const FACES: ChipsInputChip[] = [
  { id: 1, label: '林雨晴', avatarName: '林雨晴' },
  { id: 2, label: '陳宇', avatarName: '陳宇' },
];

/**
 * Keeps the chips and the unfinished text as two separate states. Reordering receives only ids and
 * looks each one up in the current chips, so every id it gets must belong to a chip that is still
 * there.
 */
function Chips({ start = CHIPS, ...rest }: Partial<ChipsInputProps> & { start?: ChipsInputChip[] }) {
  const [chips, setChips] = useState(start);
  const [words, setWords] = useState('');
  return (
    <ChipsInput
      placeholder="輸入後按 Enter"
      aria-label="標籤"
      {...rest}
      chips={chips}
      value={words}
      onValueChange={setWords}
      onAdd={(text) => {
        // Spaces around the text are dropped before the comparison, so " 門市 " counts as the
        // existing chip 門市.
        const label = text.trim();
        // Empty text and duplicates add nothing. Ids have to be unique because removing and
        // reordering find chips by id.
        if (label && chips.every((chip) => chip.id !== label)) setChips([...chips, { id: label, label }]);
        // Clears the box even when nothing was added, so a rejected duplicate doesn't stay behind.
        setWords('');
      }}
      onRemove={(id) => setChips(chips.filter((chip) => chip.id !== id))}
      onReorder={(ids) => setChips(ids.map((id) => chips.find((chip) => chip.id === id)!))}
    />
  );
}

/**
 * Compares an empty box, one that wraps, one kept on a single line, and one with faces where Enter
 * adds nothing. The last is the display without an input.
 */
function ChipBoxes() {
  return (
    <div className={COLUMN}>
      <Chips start={[]} />
      <Chips />
      <Chips oneLine />
      <Chips start={FACES} addOnEnter={false} placeholder="找人" onChipPress={() => {}} />
      <ShownChips aria-label="成員" chips={FACES} />
    </div>
  );
}

/**
 * Dragging starts only from the grip, but the whole row takes the drag-over and drop events, so
 * the target is easy to hit. The grip of 編號 is disabled, yet its row still accepts a drop from
 * another row.
 */
function Row({ list, name, index, length }: { list: DragList; name: string; index: number; length: number }) {
  const { dragging, dropTarget, dropLast } = useDragRow(list, index, length);
  return (
    <li
      className="relative flex items-center gap-2 rounded-md border border-line px-2.5 py-1.5"
      style={{ opacity: dragging ? 0.4 : undefined }}
      onDragOver={(event) => list.over(event, index)}
      onDrop={list.drop}
    >
      {dropTarget && <DropMarker axis="y" side="before" />}
      {dropLast && <DropMarker axis="y" side="after" />}
      <DragGrip
        label={`拖曳 ${name}`}
        disabled={name === '編號'}
        onDragStart={(event) => list.start(event, index)}
      />
      {name}
    </li>
  );
}

/**
 * The names serve as React keys, so they must be unique; a row then keeps its element when it
 * moves.
 */
function Sorting() {
  const [names, setNames] = useState(['編號', '客戶', '狀態', '負責人']);
  // When movedItems returns null or undefined, the old list is kept, so a drop that moves nothing
  // leaves the order alone.
  const list = useDragList({ onDrop: (from, to) => setNames(movedItems(names, from, to) ?? names) }, names);
  return (
    <ul className="flex flex-col gap-2">
      {names.map((name, index) => (
        <Row key={name} list={list} name={name} index={index} length={names.length} />
      ))}
    </ul>
  );
}

/**
 * One card moves between two areas. place holds the name of the area it is in, and that name must
 * equal a key in the object of zones below, or the card is drawn nowhere.
 */
function Areas() {
  // The source and both zones must share this one object to know about the same drag. The
  // initializer creates it once per mount, so a re-render during a drag doesn't replace it.
  const [dragState] = useState(() => createDragState<string>());
  const [place, setPlace] = useState('待辦');
  const card = useDragSource({ dragState, payload: '出貨單' });
  // A zone refuses the card while it already holds it, so at any time only the other area accepts
  // a drop.
  const todo = useDropZone({ dragState, accepts: () => place !== '待辦', onDrop: () => setPlace('待辦') });
  const done = useDropZone({ dragState, accepts: () => place !== '完成', onDrop: () => setPlace('完成') });
  return (
    <div className="grid grid-cols-2 gap-2">
      {Object.entries({ 待辦: todo, 完成: done }).map(([name, zone]) => (
        <div
          key={name}
          {...zone.handlers}
          className={`min-h-24 rounded-md p-2 ${zone.isOver ? 'bg-primary-wash' : 'bg-surface-4'}`}
        >
          <p className="mb-2 text-xs text-muted">{name}</p>
          {place === name && (
            <p
              {...card}
              className="cursor-grab rounded-md border border-line bg-surface-2 px-2.5 py-1.5 shadow-sm"
            >
              出貨單
            </p>
          )}
        </div>
      ))}
    </div>
  );
}

/**
 * These components need no canned answers, since their options and state are all local, so they
 * are listed without a wrapper.
 */
export default [
  { title: '選單', Examples: Selects },
  { title: '可搜尋的選單', Examples: Comboboxes },
  { title: '可選多個的選單', Examples: MultiSelects },
  { title: '多個值的輸入框', Examples: ChipBoxes },
  { title: '排序', Examples: Sorting },
  { title: '拖到別處', Examples: Areas },
  { title: '打開的清單', Examples: OpenLists },
] satisfies ExampleGroup[];
