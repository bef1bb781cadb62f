/*
 * Checks that controls write out an invisible direction character in a name instead of letting it
 * reorder the letters. A table gives each control the same deceptive name, and one test body draws
 * the control, opens it if needed and looks for the marked form. The tooltip has its own test
 * because it appears on hover and not at a click.
 */
import { useState, type ReactNode } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ChipsInput } from './form/chips/chips-input';
import { CheckboxGroup } from './form/choices/checkbox-group';
import { RadioGroup } from './form/choices/radio-group';
import { ComboboxMultiSelect } from './form/combobox/combobox-multi-select';
import { ComboboxSelect } from './form/combobox/combobox-select';
import { SelectGroup } from './form/select/select-group';
import { ActionMenu } from './menu/action-menu';
import { ChoiceMenu } from './menu/choice-menu';
import { SubmenuRow } from './menu/submenu-row';
import { Alert } from './modal/alert';
import { InlineConfirm } from './modal/inline-confirm';
import { ModalShell } from './modal/modal-shell';
import { Tooltip } from './tooltip/tooltip';

/** U+202E reverses the letters after it. Where it has that effect, this name looks like "報價單exe.docx". */
const NAME = '報價單\u202Excod.exe';
/**
 * The marker stands in the place of the one hidden character, and the letters after it keep their
 * stored order, so the real ending ".exe" can be read.
 */
const MARKED = '報價單[U+202E]xcod.exe';
/**
 * The row has a `key` for the action menu and a `value` for the controls that pick, so one list
 * serves both kinds.
 */
const rows = [{ key: 'a', value: 'a', label: NAME }];

/**
 * Holds the open state for a control that does not keep its own; without it, a click on the
 * trigger would change nothing.
 */
function Opening({ draw }: { draw(open: boolean, onOpenChange: (open: boolean) => void): ReactNode }) {
  const [open, onOpenChange] = useState(false);
  return draw(open, onOpenChange);
}

const ignore = () => {};

/**
 * `opens` is the role of the element to click before the name is drawn. Entries without it must
 * show the name at once.
 */
const CONTROLS: Record<string, { control: ReactNode; opens?: 'button' | 'combobox' }> = {
  'a menu': {
    control: (
      <Opening
        draw={(open, onOpenChange) => (
          <ActionMenu {...{ open, onOpenChange, rows }} trigger="⋯" triggerLabel="更多" />
        )}
      />
    ),
    opens: 'button',
  },
  'a menu of choices': {
    control: <ChoiceMenu value="a" onValueChange={ignore} choices={rows} trigger="選" />,
    opens: 'button',
  },
  'a row with a submenu': {
    control: <SubmenuRow label="檔案" value={NAME} open={false} onOpenChange={ignore} rows={[]} />,
  },
  'a select': { control: <SelectGroup options={rows} value={null} />, opens: 'combobox' },
  'the picked row of a select': { control: <SelectGroup options={rows} value="a" /> },
  'a list with a search': {
    control: <ComboboxSelect aria-label="檔案" options={rows} value={null} />,
    opens: 'combobox',
  },
  'a coloured row that is picked': {
    control: (
      <ComboboxSelect aria-label="檔案" options={[{ ...rows[0]!, pillClass: 'bg-surface-3' }]} value="a" />
    ),
  },
  'a picked row of a list with a search': {
    control: <ComboboxMultiSelect aria-label="檔案" options={rows} value={['a']} />,
  },
  'a chip': {
    control: (
      <ChipsInput chips={[{ id: 1, label: NAME }]} value="" onValueChange={ignore} onRemove={ignore} />
    ),
  },
  'a row of options': { control: <RadioGroup value="" onValueChange={ignore} options={rows} /> },
  'options of which several can be picked': {
    control: <CheckboxGroup value={[]} onValueChange={ignore} options={rows} />,
  },
  'a question in a row': { control: <InlineConfirm question={NAME} onConfirm={ignore} onCancel={ignore} /> },
  'the title of an alert': { control: <Alert title={NAME} /> },
  'the title of a dialog': { control: <ModalShell title={NAME} onClose={ignore} /> },
};

test.each(Object.entries(CONTROLS))(
  '%s shows a character that turns the reading direction',
  async (_name, { control, opens }) => {
    await render(control);
    if (opens) await page.getByRole(opens).click();
    await expect.element(page.getByText(MARKED).first()).toBeVisible();
    // A marked copy could stand beside an unmarked one, so the raw name must be absent from the
    // whole page. This reads the text once without waiting, and therefore has to follow the wait
    // above.
    expect(document.body.innerText).not.toContain(NAME);
  },
);

test('a tip shows a character that turns the reading direction', async () => {
  await render(
    <Tooltip content={NAME}>
      <button>檔案</button>
    </Tooltip>,
  );
  await page.getByRole('button').hover();
  await expect.element(page.getByText(MARKED).first()).toBeVisible();
});
