/*
 * Checks that the card leaves its open state to its owner, keeps folded content mounted, and shows
 * drop markers on the requested sides.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CollapsibleCard } from './collapsible-card';

test('a folded card keeps the text in its inputs, and folds only when its owner says so', async () => {
  const asked = vi.fn();
  // The owner holds the open state and can refuse a change, which shows that the card does not
  // fold by itself.
  function Owner({ refuses }: { refuses: boolean }) {
    const [isOpen, setIsOpen] = useState(true);
    return (
      <CollapsibleCard
        open={isOpen}
        onOpenChange={(open) => {
          asked(open);
          if (!refuses) setIsOpen(open);
        }}
        foldable
        foldLabel={isOpen ? '收合這一列' : '展開這一列'}
        header="標題"
      >
        <input aria-label="名稱" />
      </CollapsibleCard>
    );
  }
  const screen = await render(<Owner refuses />);
  const box = screen.getByLabelText('名稱');
  await box.fill('甲');
  await screen.getByLabelText('收合這一列').click();
  await expect.element(box).toBeVisible();

  // The rerender keeps the owner's state and the input, so the card is still open and still
  // contains 甲.
  await screen.rerender(<Owner refuses={false} />);
  await screen.getByLabelText('收合這一列').click();
  await expect.element(box).not.toBeVisible();
  await expect.element(box).toHaveValue('甲');
  await screen.getByLabelText('展開這一列').click();
  await expect.element(box).toBeVisible();
  // The first `false` is the refused fold, the second the accepted one, and `true` is the
  // unfolding.
  expect(asked.mock.calls).toEqual([[false], [false], [true]]);
});

test('a card that cannot be folded shows only its header, and can be marked as a drop target on each side', async () => {
  const screen = await render(
    <CollapsibleCard open onOpenChange={() => {}} header="標題" dropTarget dropAfter dropAxis="x">
      內容
    </CollapsibleCard>,
  );
  // Without `foldable` the content is not rendered at all, even though `open` is true.
  expect(screen.container.textContent).toBe('標題');
  const marks = [...screen.container.querySelectorAll<HTMLElement>('[data-test=drop-marker]')];
  expect(marks.map((mark) => mark.dataset.side)).toEqual(['left', 'right']);
});
