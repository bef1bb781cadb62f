/*
 * Draws code editors in the states a user can meet, as groups for one example page: filled, empty,
 * read-only, disabled, in a form field and in a dialog. Small wrappers hold the text in React
 * state, because both the editor component and the editor hook take a value and report edits
 * through a callback. The module finishes loading only once the editor code is preloaded, so a
 * module that imports it waits as well.
 */
import { CodeBox } from '@velmora/app-shared/code/code-box';
import type { CodeBoxProps } from '@velmora/app-shared/code/code-box-editor';
import { useEditorBox } from '@velmora/app-shared/code/use-editor-box';
import { BOX_CLASS_PLAIN } from '@velmora/core/form/box-look';
import { cn } from '@velmora/core/look/cn';
import { FIELD_BOX_EXTENSIONS } from '@velmora/core/web/code/field-box-look';
import { EditorView } from '@codemirror/view';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState, type CSSProperties } from 'react';
import type { ExampleGroup } from './example-group';

// Loaded before anything is drawn, because screenshots and tests do not wait for it.
await CodeBox.preload();

const COLUMN = 'flex flex-col gap-2';

/**
 * The backslashes keep the inner backticks and `${` as plain text. Without them the placeholders
 * would be evaluated while this module loads, where no `row` exists.
 */
const SCRIPT = `// 金額對不上的先列出來
const 合計 = rows.reduce((sum, row) => sum + row.amount, 0);
for (const row of rows) {
	if (row.amount !== row.paid && row.state === '已出貨') {
		log(\`\${row.name}：差 \${row.amount - row.paid} 元\`);
	}
}
return { 合計, done: true };`;

const WORKFLOW = JSON.stringify(
  { name: '月初盤點', active: true, nodes: [{ id: 1, type: 'sort' }], note: null },
  null,
  2,
);

const FORMULA = `/* 含稅，沒有單價的不算 */
if(prop("單價") > 0 and not prop("贈品"),
  round(prop("單價") * prop("數量") * 1.05, 0),
  0)`;

/**
 * `start` is read on the first render only; later the state holds the text. `value` and `onChange`
 * stand after the spread so that props can't cut the box off from its state, while `ariaLabel`
 * stands before it and can be replaced.
 */
function Box({ start = '', ...props }: Partial<CodeBoxProps> & { start?: string }) {
  const [value, setValue] = useState(start);
  return <CodeBox ariaLabel="程式碼" {...props} value={value} onChange={setValue} />;
}

/**
 * The element is kept in state, not in a ref object: the first render hands the hook `null`, then
 * `setHost` causes a second render that hands over the mounted div. `ink` carries classes that set
 * the colour variables for expressions.
 */
function Field({ start, ink, placeholder }: { start: string; ink: string; placeholder?: string }) {
  const [value, setValue] = useState(start);
  const [host, setHost] = useState<HTMLElement | null>(null);
  useEditorBox(host, {
    value,
    onChange: setValue,
    placeholder,
    extensions: [...FIELD_BOX_EXTENSIONS, EditorView.contentAttributes.of({ 'aria-label': '網址' })],
  });
  // The cast is needed because `CSSProperties` doesn't know custom properties such as
  // `--field-box-floor`.
  return (
    <div
      ref={setHost}
      className={cn(BOX_CLASS_PLAIN, 'focus-within:border-primary', ink)}
      style={{ '--field-box-floor': '1.25rem' } as CSSProperties}
    />
  );
}

/**
 * The keys run in order: Enter opens the dialog, two Tabs move the focus, then "c" and "o" are
 * typed. A further focusable control in the dialog can make the letters land elsewhere. The box is
 * mounted only while the dialog is open, so it starts empty each time.
 */
function InDialog() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Button variant="outline" data-keys="Enter Tab Tab c o" onClick={() => setIsOpen(true)}>
        貼上程式
      </Button>
      {isOpen && (
        <ModalShell title="貼上程式" onClose={() => setIsOpen(false)} footer={<Button>儲存</Button>}>
          <Box language="javascript" rows={2} />
        </ModalShell>
      )}
    </>
  );
}

export default [
  {
    title: '程式',
    Examples: () => <Box language="javascript" start={SCRIPT} />,
    isWide: true,
  },
  {
    title: 'JSON',
    // `{ 1 }` is invalid JSON because a key must be a quoted string. The red border and the
    // message are set by hand here and don't come from a check.
    Examples: () => (
      <div className={COLUMN}>
        <Box language="json" size="xs" rows={6} start={WORKFLOW} />
        <Box language="json" size="xs" rows={3} start="{ 1 }" className="border-danger" />
        <StatusText tone="error">內容不是合法的 JSON。</StatusText>
      </div>
    ),
  },
  { title: '公式', Examples: () => <Box language="formula" start={FORMULA} /> },
  {
    title: '空白、唯讀與停用',
    // The JSON text is given in braces because a plain JSX attribute string would keep `\n` as two
    // characters and not break the line.
    Examples: () => (
      <div className={COLUMN}>
        <Box rows={2} placeholder="return items;" />
        <Box rows={2} language="json" size="xs" start={'{\n  "a": 1\n}'} readOnly />
        <Box rows={2} language="javascript" start="return items;" disabled />
      </div>
    ),
  },
  {
    title: '欄位裡的運算式',
    Examples: () => (
      <div className={COLUMN}>
        <TextInput aria-label="一般欄位" value="和一般欄位一樣高" />
        <Field
          start="https://example.com/{{ $json.編號 }}"
          ink="[--cm-expression-wash:var(--color-primary-wash)] [--cm-expression:var(--color-primary-ink)]"
        />
        <Field
          start="固定值的 {{ $json.編號 }} 不會算"
          ink="[--cm-expression-wash:var(--color-warning-wash)] [--cm-expression:var(--color-warning-ink)]"
        />
        <Field start="" placeholder="https://" ink="" />
      </div>
    ),
  },
  { title: '對話框裡的補完', Examples: InDialog },
] satisfies ExampleGroup[];
