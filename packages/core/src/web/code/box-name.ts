let minted = 0;

/**
 * The name of one field's box for as long as the field is on screen. Never the field's key: another field of that
 * key would take the undo history, and the old text with it.
 */
export function newBoxName(): string {
  minted += 1;
  return `box-${minted}`;
}
