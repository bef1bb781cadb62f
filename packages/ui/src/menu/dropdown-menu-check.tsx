import { Icon } from '../button/icon';

/** The check mark of an item. It takes the same room if it is empty, so that the text of all items is aligned. */
export function DropdownMenuCheck({ checked }: { checked: boolean }) {
  return (
    <span aria-hidden data-test="menu-check-slot" className="inline-flex w-4 shrink-0">
      {checked && <Icon name="check" data-test="menu-check" className="text-primary-ink" />}
    </span>
  );
}
