/*
 * Mounts the field editor on generated fields and puts `open` and `typeName` on the global object.
 * `open` comes first, because `typeName` looks up a box that the mounted editor has drawn.
 */
import '@velmora/ui/theme.css';
import { FieldEditor } from '@velmora/app-shared/custom-table/fields/field-editor';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { fieldOf, Page } from '@velmora/test-kit/examples/field-inputs';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import * as v from 'valibot';
import { frames } from '../frames';

export type FieldEditorPage = typeof fieldEditorPage;

const OPTIONS = Array.from({ length: 12 }, (_, at) => ({ id: `o${at}`, name: `選項 ${at + 1}` }));
const TYPES = ['string', 'select', 'number', 'datetime', 'checkbox'];

const fieldEditorPage = {
  async open(count: number) {
    // The five types repeat, so the sixth field has the id 6 and is a `string` again.
    const fields = Array.from({ length: count }, (_, at) =>
      fieldOf(TYPES[at % TYPES.length]!, { id: at + 1, name: `欄位 ${at + 1}`, options: OPTIONS }),
    );
    const store = createFieldListStore();
    store.getState().load(v.parse(customTableShape, { id: 'books', name: '書籍', fields }));
    flushSync(() =>
      createRoot(document.getElementById('editor')!).render(
        <Page>
          <FieldEditor store={store} />
        </Page>,
      ),
    );
    await frames(1);
  },
  /**
   * Simulates the keys inside the page. After a real keystroke, Chromium's autofill would also examine every field.
   */
  async typeName(keys: number) {
    // This takes the second name box, so the editor must show at least two.
    const box = document.querySelectorAll<HTMLInputElement>('[aria-label=欄位名稱]')[1]!;
    // React puts its own `value` setter on the element to track changes. The prototype's setter
    // goes past it, so React sees the `input` event as a real change.
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
    box.focus();
    for (let key = 0; key < keys; key++) {
      // The whole value is set again for each key: three keys give 字, 字字 and 字字字.
      setValue.call(box, '字'.repeat(key + 1));
      box.dispatchEvent(new InputEvent('input', { bubbles: true }));
      await frames(1);
    }
  },
};
Object.assign(globalThis, { fieldEditorPage });
