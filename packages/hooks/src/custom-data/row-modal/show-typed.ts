import type { UnsavedRows } from '../unsaved-rows/unsaved-rows';
import type { RowModal } from './row-modal';

/**
 * Shows what is typed in the dialog everywhere else too. Returns the function that must be called when the dialog closes,
 * with the promise of its last saves.
 */
export function showTyped(
  { creation, saves: { title }, fields, hold }: RowModal,
  unsaved: Pick<UnsavedRows, 'typeIn' | 'closed'>,
): (sent: Promise<unknown>) => void {
  let isOpen = true;
  let typeIn: ReturnType<UnsavedRows['typeIn']> | null = null;
  const show = () => {
    const rowId = creation.rowId();
    if (rowId === null) return;
    typeIn ??= unsaved.typeIn(rowId);
    const { queued } = title.store.getState();
    const { pending } = fields.store.getState();
    // Nothing is saved while a required card is empty.
    const isHeld = hold.store.getState().held;
    const typed = {
      ...(queued !== null && { title: queued }),
      ...(Object.keys(pending).length > 0 && { field_values: pending }),
    };
    typeIn(isHeld ? {} : typed, isOpen);
  };
  const stops = [title.store, fields.store, hold.store].map((store) => store.subscribe(show));
  return (sent) => {
    isOpen = false;
    show();
    const rowId = creation.rowId();
    if (rowId !== null) unsaved.closed(rowId, sent);
    const end = () => {
      for (const stop of stops) stop();
      typeIn?.({}, isOpen);
    };
    void sent.then(end, end);
  };
}
