let minted = 0;

/**
 * A new name for an editor, valid while its field is on the screen. The key of the field must not be used: another
 * field with the same key would take over the undo history with the old text.
 */
export function newBoxName(): string {
  minted += 1;
  return `box-${minted}`;
}
