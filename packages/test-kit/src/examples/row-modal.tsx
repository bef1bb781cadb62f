import { RowModalActions } from '@velmora/app-shared/custom-data-modal/view/row-modal-actions';
import { RowModalSaveHint } from '@velmora/app-shared/custom-data-modal/view/row-modal-save-hint';
import {
  RowModalView,
  type RowModalViewProps,
} from '@velmora/app-shared/custom-data-modal/view/row-modal-view';
import { changeTableLabel } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { FieldWidth } from '@velmora/core/custom-table/field-layout/field-layout';
import type { RowLayoutEntry } from '@velmora/core/custom-table/field-layout/row-layout';
import { useState } from 'react';
import type { ExampleGroup } from './example-group';
import { EXAMPLES, fieldOf, Page } from './field-inputs';
import { Opener } from './opener';

const WIDTHS: FieldWidth[] = ['third', 'third', 'third', 'half', 'half', 'full'];

/** A card for each example of each field type. */
const CARDS = Object.entries(EXAMPLES).flatMap(([type, examples]) =>
  examples.map((example) => ({ type, ...example })),
);
const FIELDS = CARDS.map(({ type, settings, affix }, at): RowLayoutEntry => ({
  kind: 'field',
  field: fieldOf(type, { ...settings, id: at + 1 }),
  width: WIDTHS[at % WIDTHS.length]!,
  ...(affix && { affix }),
  ...(at % 5 === 0 && { settings: { required: true } }),
}));
const VALUES: FieldValues = Object.fromEntries(CARDS.map(({ value }, at) => [at + 1, value]));
const LAYOUT: RowLayoutEntry[] = [
  { kind: 'title' },
  ...FIELDS.slice(0, 6),
  { kind: 'body' },
  ...FIELDS.slice(6),
];

const ROW = { ...makeDraftRow('books', { id: 'lin', name: '林怡君' }), can_trash: true };
const nothing = () => {};

function Row({
  title: start,
  values: first,
  footer,
  ...rest
}: Omit<RowModalViewProps, 'onClose'> & { onClose: () => void }) {
  const [title, onTitleChange] = useState(start);
  const [values, setValues] = useState(first);
  return (
    <Page>
      <RowModalView
        renderBody={() => (
          <p className="pl-12 text-page">退潮之後的兩個小時，能看見的比一整年的水族館還多。</p>
        )}
        footer={
          footer ?? (
            <>
              <RowModalSaveHint state="saved" />
              <RowModalActions
                className="ml-auto"
                row={ROW}
                isDraft={false}
                mayEdit={!rest.readonly}
                changeTableLabel={changeTableLabel({ name: '書籍' })}
                onChangeTable={nothing}
                onConvert={nothing}
                onTogglePin={nothing}
                onArchive={nothing}
                onShare={nothing}
                onHistory={nothing}
                onTrash={nothing}
              />
            </>
          )
        }
        {...rest}
        title={title}
        values={values}
        onTitleChange={onTitleChange}
        onFieldChange={(id, value) => setValues((before) => ({ ...before, [id]: value }))}
      />
    </Page>
  );
}

const REQUIRED: RowLayoutEntry[] = [
  { kind: 'title', settings: { required: true } },
  { ...FIELDS[0]!, settings: { required: true } },
  { ...FIELDS[1]! },
  { kind: 'body', settings: { required: true } },
];

function Rows() {
  return (
    <div className="flex gap-2">
      <Opener words="每一種欄位">
        {(onClose) => <Row title="潮間帶" layout={LAYOUT} values={VALUES} onClose={onClose} />}
      </Opener>
      <Opener words="只能看">
        {(onClose) => <Row readonly title="潮間帶" layout={LAYOUT} values={VALUES} onClose={onClose} />}
      </Opener>
      <Opener words="必填的欄位沒有填">
        {(onClose) => (
          <Row
            title=""
            layout={REQUIRED}
            flagged={['title', 'field:1', 'content']}
            footer={<RowModalSaveHint state="idle" holdHint="還有必填的欄位沒有填，填好才會儲存" />}
            onClose={onClose}
          />
        )}
      </Opener>
    </div>
  );
}

export default [{ title: '一筆資料', Examples: Rows, isWide: true }] satisfies ExampleGroup[];
