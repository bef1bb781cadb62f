/*
 * Draws the closing row of a settings form, with a submit button and a short note after a
 * successful save.
 */
import { SAVE_LABEL, SAVED_NOTE, SAVING_LABEL } from '@velmora/core/settings/settings-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

/** The last line of a form with its own save button. */
export function SaveRow({ saved, saving, disabled }: { saved: boolean; saving: boolean; disabled: boolean }) {
  // The button submits the surrounding form and has no click handler, so the row must be placed
  // inside that form.
  return (
    <div className="flex items-center justify-end gap-3">
      {saved && <SavedNote />}
      <Button type="submit" disabled={disabled || saving}>
        {saving ? SAVING_LABEL : SAVE_LABEL}
      </Button>
    </div>
  );
}

export const SavedNote = () => (
  <p role="status" className="flex items-center gap-1.5 text-success-ink">
    <Icon name="check" />
    {SAVED_NOTE}
  </p>
);
