import { Icon } from '../button/icon';

/** The place of a row's check mark. It stays while empty, so that the words of all rows line up. */
export function DropdownMenuCheck({ checked }: { checked: boolean }) {
  return (
    <span aria-hidden data-test="menu-check-slot" className="inline-flex w-4 shrink-0">
      {checked && <Icon name="check" data-test="menu-check" className="text-primary-ink" />}
    </span>
  );
}
