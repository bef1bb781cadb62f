import { CELL_GROUP_CLASS } from '@velmora/app-shared/custom-table/field-input/shown-value';
import { BOX_PADDING_CLASS, BOX_TEXT_CLASS } from '@velmora/core/form/box-look';

/**
 * Around a Field Input: its boxes lose corners and ground and fill the cell, so that the edges of the cells are the
 * only lines of the sheet. The border stays, see-through, for the colour of the focus. The rules reach by child steps
 * and no deeper, where they would also take the square of a tick box.
 */
export const FLAT_CELL_CLASS = [
  CELL_GROUP_CLASS,
  'flex h-full min-w-0 grow flex-col *:grow *:flex *:flex-col',
  '[&>*>*]:grow [&>*>*]:rounded-none [&>*>*]:border-transparent [&>*>*]:bg-transparent',
  '[&>*>*>button:first-child]:h-full [&>*>*>button:first-child]:rounded-none [&>*>*>button:first-child]:border-transparent [&>*>*>button:first-child]:bg-transparent',
  '[&>*>*>button:first-child:focus]:border-primary',
].join(' ');

/** Beside `FLAT_CELL_CLASS` where the cell shows one line of many values until it has the focus. */
export const CELL_CUT_CLASS = 'overflow-clip outline-none focus-within:overflow-visible';

export const CELL_SIDES_CLASS = 'flex h-full items-start';
export const CELL_SIDE_CLASS =
  'shrink-0 border border-transparent py-1.5 text-sm whitespace-nowrap text-muted first:pl-2.5 last:pr-2.5';

export const CELL_FACE_CLASS = `block h-full w-full min-w-0 border border-transparent text-left outline-none focus:border-primary ${BOX_PADDING_CLASS} ${BOX_TEXT_CLASS}`;
export const CELL_FACE_LOCKED_CLASS = 'opacity-60 select-text';
export const CELL_PLACEHOLDER_CLASS = 'text-muted';
export const CELL_TEXT_CUT_CLASS = 'block h-5 truncate whitespace-pre';
export const CELL_TEXT_WRAPPED_CLASS = 'block min-h-5 whitespace-pre-wrap wrap-anywhere';

export const CELL_BOX_CONTROL_CLASS = `block w-full shrink-0 resize-none bg-transparent outline-none ${BOX_PADDING_CLASS} ${BOX_TEXT_CLASS}`;

/** A required cell that holds nothing. */
export const CELL_FLAGGED_CLASS = 'inset-ring inset-ring-danger';
