/*
 * Turns the stored values of a form trigger into a form, the form into a page, and a submission of
 * that page back into values. The page and the submission are tied together by position: the field
 * at index 0 is sent as `f0`. Both sides must therefore work with the same fields in the same
 * order.
 */
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import { switchIsOn } from '@velmora/core/workflow/node-form/field-values';
import { collectionCell, collectionRows } from '@velmora/core/workflow/node-form/rows/collection-rows';
import { escapeHtml, sitePage } from '../../../shared/site-page';
import { FORM_FIELDS } from '../node-types/trigger-types';

/** A form that people fill in with their browser. */
export interface RunForm {
  title: string;
  description: string;
  fields: { label: string; type: string; required: boolean }[];
}

const MOST_FIELDS = 50;

export function runFormOf({ title, description, formFields }: Readonly<Record<string, unknown>>): RunForm {
  const cells = FORM_FIELDS.fields!;
  return {
    title: textOf(title) || '表單',
    description: textOf(description),
    fields: collectionRows(formFields, FORM_FIELDS)
      .slice(0, MOST_FIELDS)
      .map((row) => {
        // The cells are taken by position, so `FORM_FIELDS` has to list the label, the type and
        // the required switch in this order.
        const [label, type, required] = cells.map((cell) => collectionCell(row, FORM_FIELDS, cell));
        return { label: textOf(label), type: textOf(type) || 'text', required: switchIsOn(required) };
      }),
  };
}

export function formPage({ title, description, fields }: RunForm): Response {
  const boxes = fields.map(({ label, type, required }, at) => {
    // Named by position instead of by label, so that fields with equal labels still arrive
    // separately and no label ends up in an attribute.
    const about = `name="f${at}"${required ? ' required' : ''}`;
    const box =
      type === 'textarea'
        ? `<textarea ${about} rows="4"></textarea>`
        : `<input ${about} type="${inputType(type)}">`;
    return `<label>${escapeHtml(label)}<br>${box}</label>`;
  });
  // The style keeps the line breaks of the description, which a browser would otherwise collapse
  // into spaces.
  const words = description && `<p style="white-space: pre-line">${escapeHtml(description)}</p>`;
  return sitePage(title, `${words}<form method="post">${boxes.join('')}<button>送出</button></form>`);
}

/**
 * Any other type becomes a plain text box. As only these three words can come out, the result may
 * go into the attribute without escaping.
 */
const inputType = (type: string) => (type === 'number' || type === 'email' ? type : 'text');

/** Returns the submitted values by the names of the fields. */
export const formValuesOf = ({ fields }: RunForm, body: Readonly<Record<string, unknown>>) =>
  Object.fromEntries(
    fields.map(({ label, type }, at) => {
      const typed = textOf(body[`f${at}`]);
      // A number field gives a number, so '12' arrives as 12. If two fields share a label, the
      // later one replaces the earlier in the result.
      return [label, type === 'number' && typed !== '' ? Number(typed) : typed];
    }),
  );

export const formReceivedPage = () => sitePage('收到了', '<p>謝謝，可以關掉這個視窗了。</p>');
export const formClosedPage = () =>
  sitePage('這個表單現在不能填', '<p>它可能還沒啟用，或是已經有人填過了。</p>', 404);
