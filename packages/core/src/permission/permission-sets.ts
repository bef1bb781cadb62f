import type { PermissionOption } from './permission-answer';

export const EDIT_PERMISSION = 'edit';

type Held = readonly string[];
type Offered = readonly PermissionOption[];

/**
 * Whether the permission is included in another selected one, as 檢視 is in 編輯. It is then shown as selected and
 * disabled.
 */
export const isLocked = (permission: string, held: Held, offered: Offered): boolean =>
  held.some((each) => includedBy(each, offered).has(permission));

export const holdsPermission = (permission: string, held: Held, offered: Offered): boolean =>
  held.includes(permission) || isLocked(permission, held, offered);

/**
 * Removes the permissions that the new one includes, so that selecting and deselecting it gives the same result as
 * before.
 */
export function withPermissionSelected(held: Held, permission: string, offered: Offered): string[] {
  const included = includedBy(permission, offered);
  return inOfferedOrder([...held.filter((each) => !included.has(each)), permission], offered);
}

/** The largest permission that was included takes its place. For example, deselecting 編輯 leaves 檢視. */
export function withPermissionDeselected(held: Held, permission: string, offered: Offered): string[] {
  const left = held.filter((each) => each !== permission);
  const freed = [...includedBy(permission, offered)].filter((each) => !holdsPermission(each, left, offered));
  return inOfferedOrder([...left, ...freed.filter((each) => !isLocked(each, freed, offered))], offered);
}

/** Whether at least one permission remains after deselecting this one. */
export const mayDeselect = (permission: string, held: Held, offered: Offered): boolean =>
  withPermissionDeselected(held, permission, offered).length > 0;

export const permissionLabels = (held: Held, offered: Offered): string[] =>
  offered.filter(({ value }) => held.includes(value)).map(({ label }) => label);

const inOfferedOrder = (held: Held, offered: Offered) =>
  offered.map(({ value }) => value).filter((value) => held.includes(value));

/** Includes indirect ones, because the site may only name the next smaller permission. */
function includedBy(permission: string, offered: Offered): Set<string> {
  const reached = new Set([permission]);
  for (const each of reached) {
    for (const narrower of offered.find(({ value }) => value === each)?.includes ?? []) reached.add(narrower);
  }
  reached.delete(permission);
  return reached;
}
