import { Icon } from '../../button/icon';
import { ICON_BUTTON_CLASS } from './combobox-look';
import type { ComboboxField } from './use-combobox-field';

/** Shows all options. Tab skips this button, because the arrow keys do the same. */
export function ComboboxChevron({ field }: { field: ComboboxField }) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label="顯示選項"
      aria-haspopup="listbox"
      aria-expanded={field.box.isOpen}
      aria-controls={field.id}
      disabled={field.isOff}
      onClick={field.toggle}
      className={ICON_BUTTON_CLASS}
    >
      <Icon name="chevronDown" />
    </button>
  );
}
