import type { IconName } from '../look/icons';

/**
 * One row of an action menu. Its kind is the first that applies: divider, heading, switch (`toggle`), link
 * (`href`), plain.
 */
export type ActionMenuRow = ActionMenuDivider | ActionMenuAct;

/** The other fields are declared as undefined, so that code can read them on any row without checking its kind. */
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
  /** Drawn faded; cannot be chosen and runs nothing. */
  disabled?: boolean;
  /** A label over the rows after it. */
  heading?: boolean;
  /** A switch, on while `active` is true; choosing it leaves the menu open. */
  toggle?: boolean;
  active?: boolean;
  /** Choosing a plain row leaves the menu open, as one that turns into 「已複製」 must stay seen. */
  keepsOpen?: boolean;
  /** The row is a link that opens in a new tab. */
  href?: string;
}
