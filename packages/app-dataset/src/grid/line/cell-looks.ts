import './cells.css';
import { CELL_GROUP_CLASS } from '@velmora/app-shared/custom-table/field-input/shown-value';
import { BOX_PADDING_CLASS, BOX_TEXT_CLASS } from '@velmora/core/form/box-look';

/** For the element around a `FieldInput`. */
export const FLAT_CELL_CLASS = `${CELL_GROUP_CLASS} flat-cell`;

/** Added to `FLAT_CELL_CLASS` if the cell shows only one line of several values until it has the focus. */
export const CELL_CUT_CLASS = 'cut-cell';

/** The button of the value reaches below the unit, so that a press on the unit opens the cell too. */
export const CELL_SIDES_CLASS =
  'relative flex h-full items-start [&_button[data-test=cell-face]]:after:absolute [&_button[data-test=cell-face]]:after:inset-0';
export const CELL_SIDE_CLASS =
  'shrink-0 border border-transparent py-1.5 text-sm whitespace-nowrap text-muted first:pl-2.5 last:pr-2.5';

export const CELL_FACE_CLASS = `flex h-full w-full min-w-0 items-start border border-transparent [text-align:inherit] outline-none focus:border-primary ${BOX_PADDING_CLASS} ${BOX_TEXT_CLASS}`;
export const CELL_FACE_LOCKED_CLASS = 'text-muted select-text';
export const CELL_PLACEHOLDER_CLASS = 'text-muted';
export const CELL_TEXT_CUT_CLASS = 'h-5 w-full truncate whitespace-pre';
export const CELL_TEXT_WRAPPED_CLASS = 'min-h-5 w-full whitespace-pre-wrap wrap-anywhere';

export const CELL_BOX_CONTROL_CLASS = `block w-full shrink-0 resize-none bg-transparent outline-none ${BOX_PADDING_CLASS} ${BOX_TEXT_CLASS}`;

/** The style of a required cell that is empty. */
export const CELL_FLAGGED_CLASS = 'inset-ring inset-ring-danger';
