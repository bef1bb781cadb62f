/*
 * Draws the version history dialog and the template cards, source card and share switches with
 * made-up data. ANSWERS is built from RECORDS, so every version in the list also has its content
 * and a restore answer under the same base path. The template examples share one set of card data
 * and keep their choices in local state. Each group is finally wrapped in a CannedSite that holds
 * the answers.
 */
import { HistoryBodyView } from '@velmora/app-shared/history/history-body-view';
import { HistoryDialog } from '@velmora/app-shared/history/history-dialog';
import { HistoryFields } from '@velmora/app-shared/history/history-fields';
import { TemplateCard } from '@velmora/app-shared/template/template-card';
import { TemplateCardPicker } from '@velmora/app-shared/template/template-card-picker';
import { TemplateShareSwitch } from '@velmora/app-shared/template/template-share-switch';
import { TemplateSourceCard } from '@velmora/app-shared/template/template-source-card';
import { recordText } from '@velmora/core/history/history-record';
import { loadedRead } from '@velmora/core/async/read';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useTemplateSync } from '@velmora/hooks/template/use-template-sync';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { CannedSite } from './canned-site';
import type { ExampleGroup } from './example-group';
import { Opener } from './opener';

/**
 * Listed from newest to oldest, each with a different kind of origin: a restore of version 2, a
 * person with an agent, two people together, and a starting version with nobody named.
 * restored_from has to be the id of another record here.
 */
const RECORDS = [
  { id: '4', created_at: '2026-07-15T06:20:00Z', person: { name: '林怡君' }, restored_from: '2' },
  { id: '3', created_at: '2026-07-15T02:05:00Z', person: { name: '林怡君' }, agent: { name: '排班助理' } },
  { id: '2', created_at: '2026-07-14T09:41:00Z', people: [{ name: '陳柏翰' }, { name: '吳思穎' }] },
  { id: '1', created_at: '2026-07-02T01:00:00Z', starting: true },
];

/**
 * Only the name changes with the id, as in 第 3 版 for "3"; the body is the same in every version.
 */
const contentOf = (id: string) => ({
  name: `新人手冊（第 ${id} 版）`,
  body: {
    type: 'doc',
    content: [
      { type: 'heading', attrs: { level: 2 }, content: [{ type: 'text', text: '開店之前' }] },
      {
        type: 'paragraph',
        content: [{ type: 'text', text: '九點半到店，先開燈、燒水，再清點前一天留下的零用金。' }],
      },
    ],
  },
});

/**
 * Four records give two paths each, which with the list makes nine answers. The list leaves out
 * the content, and the path for a single record adds it. Every restore answers with one skipped
 * item, so the notice about skipped parts can be seen whichever version is restored.
 */
const ANSWERS = {
  '/page/history': { data: RECORDS },
  ...Object.fromEntries(
    RECORDS.flatMap((record) => [
      [`/page/history/${record.id}`, { data: { ...record, content: contentOf(record.id) } }],
      [`/page/history/${record.id}/restore`, { record: null, skipped: ['技能「舊的排班規則」已經刪除'] }],
    ]),
  ),
};

const LISTED = {
  owner_name: '陳柏翰',
  listing_id: '1',
  adoption_count: 12,
  template_updated_on: '2026-07-01',
};
/**
 * The rate agrees with the counts: 7 good out of 8 is 87.5, rounded to 88. Without "as const",
 * my_rating would widen to string and might no longer fit the card's type.
 */
const RATED = {
  may_rate: true,
  my_rating: 'good',
  good_rating_count: 7,
  bad_rating_count: 1,
  good_rating_rate: 88,
} as const;
/**
 * Used as a card in the picker, as the source in Source and as the numbers beside the share
 * switch, so a change here shows in all three.
 */
const REPORT = {
  ...LISTED,
  ...RATED,
  id: 'report',
  name: '週報助理',
  description: '把一週的對話與任務整理成報告',
};
/**
 * Only the first card carries ratings. "stock" sets adoption_count after the spread, so it shows 3
 * and not the 12 from LISTED; placed before the spread, it would be lost.
 */
const CARDS: SharedTemplateCard[] = [
  REPORT,
  {
    ...LISTED,
    id: 'stock',
    name: '盤點',
    description: '清點架上的書',
    owner_code: 'wu-0421',
    adoption_count: 3,
  },
  { ...LISTED, id: 'minutes', name: '會議紀錄', description: '記下決定與待辦，會後寄給每一位與會的人' },
];

/**
 * A pickedId of null means the blank card, which is passed as the leading element because it isn't
 * one of the cards. Nothing is picked at first, so the blank card starts out marked.
 */
function Picker() {
  const [pickedId, pick] = useState<string | null>(null);
  return (
    <TemplateCardPicker
      cards={loadedRead(CARDS)}
      pickedId={pickedId}
      leading={
        <TemplateCard picked={pickedId === null} title="空白" testPrefix="example" onPick={() => pick(null)}>
          從頭開始設定
        </TemplateCard>
      }
      testPrefix="example"
      onPick={({ id }) => pick(id)}
      menuRowsOf={() => [{ key: 'report', label: '檢舉' }]}
    />
  );
}

function Source({ isShared }: { isShared: boolean }) {
  const [isSynced, setSynced] = useState(false);
  // The function resolves to true without a request, and setSynced feeds the source below, so a
  // change of the sync setting shows on the card at once.
  const view = useTemplateSync(async () => true, setSynced);
  return (
    <TemplateSourceCard
      source={{ ...REPORT, is_shared: isShared, is_synced: isSynced }}
      cardsKey={TEMPLATE_CARDS_ROOT}
      sync={{ view, question: '要換成範本最新的內容嗎？' }}
    />
  );
}

/**
 * Only the first switch follows the state. The second is fixed at off, can't be changed and gives
 * a reason for the refusal. Their own props come after the shared view so that they replace its
 * null refusal and numbers.
 */
function Switches() {
  const [on, onChange] = useState(true);
  const view = {
    note: '所有人都能用它建立自己的一份。',
    onChange,
    refusal: null,
    numbers: null,
    testId: 'example',
  };
  return (
    <div className="flex flex-col gap-4">
      <TemplateShareSwitch view={{ ...view, on, mayChange: true, numbers: REPORT }} />
      <TemplateShareSwitch
        view={{ ...view, on: false, mayChange: false, refusal: '從範本建立的不能再分享。' }}
      />
    </div>
  );
}

/**
 * The keys for the history dialog begin with the Enter that opens it; three Tabs then move the
 * focus, and the last Enter presses what it lands on. basePath has to match the "/page" prefix of
 * the paths in ANSWERS.
 */
function Dialogs() {
  return (
    <div className="flex gap-2">
      <Opener words="版本紀錄" keys="Enter Tab Tab Tab Enter">
        {(close) => (
          <HistoryDialog
            basePath="/page"
            canRestore
            onClose={close}
            renderRecord={(record) => (
              <div className="flex flex-col gap-3">
                <HistoryFields fields={[{ label: '標題', value: recordText(record, 'name') }]} />
                <HistoryBodyView recordId={record.id} body={record.content.body} />
              </div>
            )}
          />
        )}
      </Opener>
      <Opener words="從範本建立">
        {(close) => (
          <ModalShell
            title="從範本建立"
            widthClass="max-w-4xl"
            onClose={close}
            footer={<Button onClick={close}>建立</Button>}
          >
            <Picker />
          </ModalShell>
        )}
      </Opener>
    </div>
  );
}

const groups: ExampleGroup[] = [
  { title: '對話框', isWide: true, Examples: Dialogs },
  { title: '範本', isWide: true, Examples: Picker },
  { title: '範本來源', Examples: () => <Source isShared /> },
  { title: '範本來源：已停止分享', Examples: () => <Source isShared={false} /> },
  { title: '作為範本分享', Examples: Switches },
];

/**
 * Runs once at import, so each wrapped component keeps its identity between renders and the state
 * of the examples isn't lost.
 */
export default groups.map(({ Examples, ...group }): ExampleGroup => ({
  ...group,
  Examples: () => (
    <CannedSite answers={ANSWERS}>
      <Examples />
    </CannedSite>
  ),
}));
