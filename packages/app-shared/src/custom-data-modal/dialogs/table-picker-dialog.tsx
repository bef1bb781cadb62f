/*
 * Lets a person choose one table or view from a list and confirm the choice. The read supplies the
 * rows, `pickerSections` groups them, and a press on a card stores its id in local state. The
 * confirm button hands that id to `onPick`; cancelling calls `onClose` and reports nothing. The
 * dialog does not close itself after a pick, so its owner must unmount it.
 */
import { cn } from '@velmora/core/look/cn';
import { CHANGE_TABLE_WORDS } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import { noneWords, rowsOf, type NoneWords, type Read } from '@velmora/core/async/read';
import { pickerSections, type PickerSection } from '@velmora/core/sharing/picker-sections';
import type { PlaceProject, PlaceRow } from '@velmora/core/sharing/place-groups';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { CardRadioGroup } from '@velmora/ui/form/choices/card-radio-group';
import { Alert } from '@velmora/ui/modal/alert';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { Pill } from '@velmora/ui/status/pill';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useState } from 'react';

/** A table or a view that can be picked. */
export interface PickableRow extends PlaceRow {
  id: string;
  name: string;
  is_mine: boolean;
}

export interface TablePickerDialogProps {
  title: string;
  /**
   * The whole read is taken, not only its rows, because `ReadLine` shows its state in the list.
   */
  rows: Read<readonly PickableRow[]>;
  /** The projects of the person. If given, the rows are grouped as in the sidebars. */
  projects?: readonly PlaceProject[];
  listLabel?: string;
  /**
   * Shown through `ReadLine` when the read has no rows; the default speaks of tables, so a picker
   * of views should bring its own line.
   */
  emptyLine?: NoneWords;
  /**
   * Decides about the confirm button when there are no rows. With 0 rows and false, `0 > 0 ||
   * false` leaves only the cancel button. With the default, true, the button is drawn but stays
   * disabled, as there is no card to mark.
   */
  confirmWhenEmpty?: boolean;
  /** The id of the current table or view. */
  current?: string | null;
  /** A warning about the consequences of the choice. */
  message?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  /**
   * Changes only the look of the confirm button. The warning depends on `message` alone, and an
   * empty one draws no alert.
   */
  danger?: boolean;
  /** `onPick` must close the dialog. */
  onPick: (id: string) => void;
  onClose: () => void;
}

/**
 * Kept outside the component, so that the default is the same object on every render.
 */
const NO_TABLES = noneWords('沒有可用的資料表。');

/**
 * The colour follows the marked card, not the current table, which gets a pill instead. The
 * negative offset draws the outline inside the card, where the scrolling list does not cut it off.
 */
const cardClass = (isPicked: boolean) =>
  cn(
    'flex h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 text-left text-sm -outline-offset-2 transition-colors',
    isPicked ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
  );

/** Asks for a table or a view. A press on a card only marks it, so that every change needs a second press. */
export function TablePickerDialog({
  title,
  rows: read,
  projects,
  listLabel = '資料表',
  emptyLine = NO_TABLES,
  confirmWhenEmpty = true,
  current = null,
  message = '',
  confirmLabel = '確定',
  cancelLabel = '取消',
  danger = false,
  onPick,
  onClose,
}: TablePickerDialogProps) {
  // Starts at null even if `current` is given, so the confirm button is disabled until a card is
  // pressed. The check in its `onClick` also narrows the id to a string for `onPick`. A second
  // card replaces the first: after presses on `a` and `b`, only `b` is reported.
  const [pickedId, setPickedId] = useState<string | null>(null);
  // The plain rows serve the cards and the test for the footer; `read` itself is still needed for
  // `ReadLine`.
  const rows = rowsOf(read);
  return (
    <ModalShell
      title={title}
      onClose={onClose}
      widthClass="max-w-md"
      bodyClass="flex flex-col gap-3 p-4"
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            {cancelLabel}
          </Button>
          {(rows.length > 0 || confirmWhenEmpty) && (
            <Button
              variant={danger ? 'danger' : 'primary'}
              disabled={pickedId === null}
              onClick={() => pickedId !== null && onPick(pickedId)}
            >
              {confirmLabel}
            </Button>
          )}
        </>
      }
    >
      {message && <Alert tone="warn">{message}</Alert>}
      <CardRadioGroup<PickableRow, PickerSection<PickableRow>>
        label={listLabel}
        sections={pickerSections(rows, projects)}
        renderSection={({ title: heading }, cards) => (
          <div className="not-first:mt-2">
            {heading !== null && <h3 className="px-2 py-1 text-xs text-muted">{heading}</h3>}
            {cards}
          </div>
        )}
        itemKey={({ id }) => id}
        value={pickedId}
        onPick={({ id }) => setPickedId(id)}
        className="max-h-72 min-h-24 overflow-y-auto rounded-md border border-edge bg-surface-3 p-1"
        cardClassName={cardClass}
        renderCard={({ id, name }, isPicked) => (
          <>
            <span className="flex w-4 shrink-0">{isPicked && <Icon name="check" />}</span>
            <span className="min-w-0 truncate">{toVisibleText(name)}</span>
            {id === current && <Pill className="ml-auto">{CHANGE_TABLE_WORDS.current}</Pill>}
          </>
        )}
      >
        <ReadLine read={read} none={emptyLine} className="p-2" />
      </CardRadioGroup>
    </ModalShell>
  );
}
