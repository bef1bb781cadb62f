/*
 * Checks in a browser how a panel shares Escape and the focus with the dialog around it and the
 * popups opened within it. `Panel` holds the open state, and `openWith` renders it in a dialog,
 * opens it by keyboard and focuses its first control. The tests then press keys from there. The
 * returned spy tells whether an Escape went through to the dialog.
 */
import { compose } from '@velmora/test-kit/input-method';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DatetimePicker } from '../datetime/datetime-picker';
import { ColourPick } from '../form/colour-pick';
import { ComboboxMultiSelect } from '../form/combobox/combobox-multi-select';
import { ComboboxSelect } from '../form/combobox/combobox-select';
import { SelectGroup } from '../form/select/select-group';
import { ModalShell } from '../modal/modal-shell';
import { ChoiceMenu } from './choice-menu';
import { PopoverPanel } from './popover-panel';

withMotion();

function Panel({ children }: { children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <PopoverPanel
      open={isOpen}
      onOpenChange={setIsOpen}
      testId="panel"
      trigger={<button data-test="opener">篩選</button>}
    >
      {children}
    </PopoverPanel>
  );
}

/**
 * Searches the whole document, because Radix renders the panel in a portal, outside of the markup
 * of its parent.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
const panel = () => find('[data-test=panel]');

/** Opens a panel with the control inside of a dialog, and focuses the control. */
async function openWith(control: ReactNode) {
  // The spy does not remove the dialog, so a surplus call would still be counted.
  const closeDialog = vi.fn();
  await render(
    <ModalShell title="新增資料" onClose={closeDialog}>
      <Panel>{control}</Panel>
    </ModalShell>,
  );
  find('[data-test=opener]')!.focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(panel).not.toBeNull();
  find('[data-test=panel] :is(input, button)')!.focus();
  return closeDialog;
}

const options = [{ value: 'a', label: '甲' }];
const ignore = () => {};

const CONTROLS: Record<string, () => ReactNode> = {
  'a select': () => <SelectGroup value="a" options={options} />,
  'a searching select': () => <ComboboxSelect value="a" options={options} />,
  'a select for many': () => <ComboboxMultiSelect value={[]} options={options} />,
  'a date': () => <DatetimePicker value={null} mode="range" onChange={ignore} />,
  'a colour': () => <ColourPick value="#112233" presets={['#112233']} onChange={ignore} />,
  'a menu': () => <ChoiceMenu value="a" choices={options} onValueChange={ignore} trigger="狀態" />,
};

test.each(Object.keys(CONTROLS))(
  'each Escape closes one thing: %s, the surrounding panel, the dialog',
  async (name) => {
    const closeDialog = await openWith(CONTROLS[name]!());
    // Looks only inside of the panel, because the panel's own opener is expanded too. Without `??
    // null`, a missing panel would give undefined, which passes `not.toBeNull`.
    const opened = () => panel()?.querySelector('[aria-expanded=true]') ?? null;
    await userEvent.keyboard(document.activeElement!.matches('input') ? '{ArrowDown}' : '{Enter}');
    await expect.poll(opened).not.toBeNull();

    await userEvent.keyboard('{Escape}');
    await expect.poll(opened).toBeNull();
    // Also proves that the panel is still open, since a closed one gives undefined. The next
    // Escape needs the focus in here.
    await expect.poll(() => panel()?.contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{Escape}');
    await expect.poll(panel).toBeNull();
    // Checked before the last Escape, so that the one call counted below can only come from that
    // key.
    expect(closeDialog).not.toHaveBeenCalled();
    await userEvent.keyboard('{Escape}');
    expect(closeDialog).toHaveBeenCalledOnce();
  },
);

test('an Escape that discards half-typed text closes neither the panel nor the dialog', async () => {
  const closeDialog = await openWith(<input aria-label="名稱" />);
  await compose('ㄇ');
  await userEvent.keyboard('{Escape}');
  await compose('');
  expect(panel()).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  await expect.poll(panel).toBeNull();
  expect(closeDialog).not.toHaveBeenCalled();
});

test('the focus can go back and forth between a panel and one that it has opened', async () => {
  // The inner panel stays open whatever it reports, as its `onOpenChange` does nothing. Its portal
  // puts it outside of the outer panel's element, so each step moves the focus out of one box into
  // the other.
  const twoBoxes = (
    <>
      <input aria-label="數量" />
      <PopoverPanel open onOpenChange={ignore} testId="inner" trigger={<button>日期</button>}>
        <input aria-label="日" />
      </PopoverPanel>
    </>
  );
  await openWith(twoBoxes);
  await expect.poll(() => find('[data-test=inner]')).not.toBeNull();
  for (const name of ['日', '數量', '日', '數量', '日', '數量']) {
    // If the outer panel closed when the focus left it, its input would be gone and this would
    // throw.
    find(`[aria-label=${name}]`)!.focus();
    expect(document.activeElement?.ariaLabel).toBe(name);
  }
});
