import type { IconName } from '../look/icons';

/**
 * A row of an action menu. If several of these are set, the first one decides: divider, heading, switch (`toggle`),
 * link (`href`), normal action.
 */
export type ActionMenuRow = ActionMenuDivider | ActionMenuAct;

/** The other fields are declared as undefined, so that code can read them without checking the type of the row. */
export type ActionMenuDivider = { divider: true; key?: string } & {
  [Field in Exclude<keyof ActionMenuAct, 'divider' | 'key'>]?: undefined;
};

export interface ActionMenuAct {
  key: string;
  label: string;
  divider?: false;
  icon?: IconName;
  run?: () => void;
  danger?: boolean;
  /** Shown dimmed, and cannot be chosen. */
  disabled?: boolean;
  /** The heading over the rows after it. */
  heading?: boolean;
  /** A switch that is on while `active` is true. Choosing it leaves the menu open. */
  toggle?: boolean;
  active?: boolean;
  /** Leaves the menu open after a click, for example because the label then changes to 「已複製」. */
  keepsOpen?: boolean;
  /** Opens this address in a new tab. */
  href?: string;
}
