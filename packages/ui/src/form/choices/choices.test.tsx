/*
 * Checks the checkboxes, toggles and radio groups through real presses and keys. The controls only
 * report a change and show what their owner passes in, so some tests use fixed props to see the
 * bare report, and others wrap the control in an `Owner` that keeps the value. The two arrow key
 * helpers cover both orders of key release and focus move, because a radio group must change its
 * value in either case.
 */
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CardRadioGroup } from './card-radio-group';
import { CheckRow } from './check-row';
import { Checkbox } from './checkbox';
import { CheckboxGroup } from './checkbox-group';
import { CheckboxWithNote } from './checkbox-with-note';
import { RadioGroup } from './radio-group';
import { ToggleWithNote } from './toggle-with-note';

/** The key is released before the focus has moved, as on a busy page. */
async function pressArrowKey(key: string) {
  // The helper needs the focus to be inside the group already. If the key does not move it, the
  // poll below fails.
  const before = document.activeElement;
  await userEvent.keyboard(`{${key}}`);
  await expect.poll(() => document.activeElement).not.toBe(before);
}

/** The key is still down when the focus moves. */
async function holdArrowKey(key: string) {
  const before = document.activeElement;
  // The `>` without a slash leaves the key down.
  await userEvent.keyboard(`{${key}>}`);
  await expect.poll(() => document.activeElement).not.toBe(before);
  // Without this release, the key would stay down for the steps that follow.
  await userEvent.keyboard(`{/${key}}`);
}

test('a mixed checkbox asks to be checked, and stays mixed until its owner changes it', async () => {
  const asked = vi.fn();
  const screen = await render(<Checkbox checked="mixed" onCheckedChange={asked} aria-label="全選" />);
  const box = screen.getByRole('checkbox');
  await box.click();
  expect(asked).toHaveBeenCalledExactlyOnceWith(true);
  // Nobody passes a new `checked`, so the press may not change what is shown.
  await expect.element(box).toHaveAttribute('aria-checked', 'mixed');
  expect(screen.container.querySelector('[data-test=checkbox-mixed]')).not.toBeNull();
});

// A click on a label is passed on by the browser to its control, and inside a form Radix also
// renders a hidden native input. Either could cause a second report, which the exact list of calls
// would reveal.
test('a press on the label changes the control once, in a form too', async () => {
  const asked = vi.fn();
  const screen = await render(
    <form>
      <CheckRow
        checked={false}
        onCheckedChange={(next) => asked('row', next)}
        boxData={{ 'data-test': 'box' }}
      >
        模型甲
      </CheckRow>
      <CheckboxWithNote checked title="可邀請" note="說明一" onCheckedChange={(next) => asked('box', next)} />
      <ToggleWithNote
        pressed={false}
        title="自動"
        note="說明二"
        onPressedChange={(next) => asked('toggle', next)}
      />
    </form>,
  );
  for (const words of ['模型甲', '說明一', '說明二']) await screen.getByText(words).click();
  // The props are fixed, so each report is the opposite of what was passed in: the checked box
  // asks for false, the other two for true.
  expect(asked.mock.calls).toEqual([
    ['row', true],
    ['box', false],
    ['toggle', true],
  ]);
  // The toggle is named by its title alone, while the name of the checkbox also contains the note.
  await expect.element(screen.getByRole('button')).toHaveAccessibleName('自動');
  await expect.element(screen.getByRole('checkbox', { name: '可邀請 說明一' })).toBeInTheDocument();
});

test('a checkbox group reports its values in the order in which they were picked', async () => {
  const picked = vi.fn();
  function Owner() {
    const [value, change] = useReportedValue(['b'], picked);
    return (
      <CheckboxGroup
        aria-label="日子"
        value={value}
        onValueChange={change}
        options={[
          { value: 'a', label: '甲' },
          { value: 'b', label: '乙' },
          { value: 'c', label: '丙', disabled: true, tooltip: '還不能選' },
        ]}
      />
    );
  }
  const screen = await render(<Owner />);
  await screen.getByText('甲').click();
  await screen.getByText('乙').click();
  // 甲 comes first in the options but is picked second, so it is appended: ['b', 'a']. Removing 乙
  // then leaves ['a'].
  expect(picked.mock.calls).toEqual([[['b', 'a']], [['a']]]);
  // The option is disabled, so `force` skips the checks that come before a hover. The tooltip must
  // appear all the same.
  await screen.getByText('丙').hover({ force: true });
  await expect.poll(() => document.querySelector('[role=tooltip]')?.textContent).toBe('還不能選');
});

test('of a thousand options, a checkbox group draws only the first and the picked ones until more are asked for', async () => {
  const options = Array.from({ length: 1000 }, (_, at) => ({ value: `${at}`, label: `選項 ${at}` }));
  function Owner() {
    const [value, setValue] = useState(['7', '900']);
    return <CheckboxGroup value={value} options={options} onValueChange={setValue} />;
  }
  const screen = await render(<Owner />);
  const drawn = () => screen.getByRole('checkbox').elements().length;
  // The first 100 options and option 900. Option 7 is picked too, but is already among the first
  // 100.
  expect(drawn()).toBe(101);
  const last = screen.getByRole('checkbox', { name: '選項 900' });
  await expect.element(last).toBeChecked();
  await last.click();
  // The option is still found although it is no longer picked, because the group remembers what
  // was picked when it was mounted. Otherwise it would vanish under the pointer.
  await expect.element(last).not.toBeChecked();
  // 1000 options minus the 101 drawn ones leave 899.
  await screen.getByRole('button', { name: '另有 899 個' }).click();
  // The press draws 100 more: the first 200 and option 900.
  expect(drawn()).toBe(201);
});

test('the arrow keys change the value of a radio group, and it can never be cleared', async () => {
  const picked = vi.fn();
  function Owner() {
    const [value, change] = useReportedValue<string>('day', picked);
    return (
      <RadioGroup
        value={value}
        onValueChange={change}
        options={[
          { value: 'day', label: '每天' },
          { value: 'week', label: '每週' },
        ]}
      />
    );
  }
  const screen = await render(<Owner />);
  // This option is already picked. Pressing it must neither clear the value nor report it again.
  await screen.getByText('每天').click();
  expect(picked).not.toHaveBeenCalled();
  await pressArrowKey('ArrowRight');
  await expect.element(screen.getByText('每週')).toBeChecked();
  await holdArrowKey('ArrowLeft');
  await expect.element(screen.getByText('每天')).toBeChecked();
  // One report for each key, whether it was released before or after the focus moved.
  expect(picked.mock.calls).toEqual([['week'], ['day']]);
});

test('separate parts of cards are one group: the arrow keys move from one to the next', async () => {
  const picked = vi.fn();
  const [here, there] = [{ id: 1 }, { id: 2 }];
  const screen = await render(
    <CardRadioGroup
      items={[{ id: 9 }]}
      sections={[
        { key: 'a', title: '這台電腦', items: [here] },
        { key: 'b', title: '雲端', items: [there] },
      ]}
      renderSection={(section, cards) => (
        <section>
          <h3>{section.title}</h3>
          {cards}
        </section>
      )}
      itemKey={(item) => String(item.id)}
      value={null}
      onPick={picked}
      label="環境"
      cardClassName={() => ''}
      renderCard={(item) => `卡片 ${item.id}`}
    />,
  );
  // `sections` takes precedence over `items`, so the card with the id 9 is not drawn.
  await expect.element(screen.getByRole('radio')).toHaveLength(2);
  await screen.getByText('卡片 1').click();
  // The value is still null here, as nothing stores the pick. The key therefore starts from the
  // focused card, and crosses the `section` element to reach the next one.
  await pressArrowKey('ArrowDown');
  // `onPick` receives the item itself, which is looked up by its key among the items of all
  // sections.
  expect(picked.mock.calls).toEqual([[here], [there]]);
});
