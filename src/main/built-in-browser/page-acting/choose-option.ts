import { nullIfRefused } from '../chrome/cdp-connection';
import { callOn } from '../tab-page/page-elements';
import { type ActAnswer, ACTED, type ActingPage, pointAt, STALE_REF } from './acting-page';
import { clickElement } from './click-element';
import { mustBeEnabled } from './field-value';
import { described } from './picked-element';

export interface Choice {
  readonly ref: string;
  /** For a `select`: the text or the value of the option. */
  readonly value: string;
  /** For a check box or a radio button. */
  readonly checked: boolean;
}

/** A snapshot shows texts without the spaces by which many lists indent their options. */
const PICK_OPTION = `function (wanted) {
  const plain = (text) => text.replace(/\\s+/g, ' ').trim();
  const options = [...this.options].filter((option) => !option.matches(':disabled'));
  const option =
    options.find(({ label, text }) => [label, text].map(plain).includes(plain(wanted))) ??
    options.find(({ value }) => value === wanted);
  if (!option) return false;
  option.selected = true;
  globalThis.pickedOption = option;
  this.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
  this.dispatchEvent(new Event('change', { bubbles: true }));
  return true;
}`;

/**
 * Whether the option is still selected. This cannot be told, and returns true, if the page has replaced the options.
 */
const KEEPS_OPTION = `function () {
  const { pickedOption } = globalThis;
  return !this.isConnected || !this.contains(pickedOption) || pickedOption.selected;
}`;

interface CheckedState {
  isChecked: boolean;
  /** Whether the element can be checked at all. Many lists mark the chosen option in another way. */
  hasState: boolean;
  isRadio: boolean;
  /** Whether its options are elements of the page, perhaps in a list that only appears after a click. */
  hasOwnOptions: boolean;
  isShown: boolean;
}

const STATE = `function () {
  const told = this.getAttribute('aria-checked') ?? this.getAttribute('aria-pressed');
  return {
    isChecked: this.checked ?? told === 'true',
    hasState: this.checked !== undefined || told !== null,
    isRadio: this.type === 'radio' || /^(menuitem)?radio$/.test(this.getAttribute('role')),
    hasOwnOptions: this.matches('[role=combobox], [aria-haspopup=listbox], [role=listbox]'),
    isShown: this.isConnected,
  };
}`;

export async function chooseOption(page: ActingPage, { ref, value, checked }: Choice): Promise<ActAnswer> {
  const { driver } = page;
  const element = await described(driver, ref);
  if (!element) return STALE_REF;

  if (element.nodeName !== 'SELECT') {
    const state = () => callOn(driver, ref, element.backendNodeId, STATE) as Promise<CheckedState>;
    const before = await state();
    if (before.hasOwnOptions)
      throw new Error(
        'Nothing was chosen: click the option itself. If it is not shown, first click the element to open its list.',
      );
    if (before.isChecked === checked) return ACTED;
    if (before.isRadio && !checked)
      throw new Error(
        'Nothing was changed: a radio button is only turned off by choosing another of its group.',
      );
    const clicked = await clickElement(page, ref);
    if (!clicked.ok) return clicked;
    return {
      ok: true,
      async confirm() {
        await clicked.confirm?.();
        const after = driver.nodeOf(ref) === undefined ? null : await state().catch(nullIfRefused);
        if (after?.isShown && after.hasState && after.isChecked === before.isChecked)
          throw new Error(
            'The element was clicked, but it has not changed yet, or shows another entry by now. Read the page again before you click once more.',
          );
      },
    };
  }
  if (!(await pointAt(page, element, driver.frameOf(ref), true))) return STALE_REF;
  await mustBeEnabled(driver, ref, element);
  const picked = await callOn(driver, ref, element.backendNodeId, PICK_OPTION, [value]);
  if (picked !== true) return { ok: false, reason: 'no_option' };
  return {
    ok: true,
    async confirm() {
      const isKept = await callOn(driver, ref, element.backendNodeId, KEEPS_OPTION).catch(nullIfRefused);
      if (isKept === false)
        throw new Error('The option was chosen, but the page has chosen another one since.');
    },
  };
}
