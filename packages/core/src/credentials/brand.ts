/**
 * Whether the Brand of a connected page can be saved. It is the code for the style of its posts, and the site calls it
 * `post_prompt`. A saved one can be changed, but not cleared.
 */
export const brandMaySave = (box: string, saved: string | null): boolean =>
  box.trim() !== '' || (saved ?? '') === '';

/** Empty if the Brand was not changed here, because sending it would undo a newer change from another window. */
export const brandBody = (box: string, saved: string | null): { post_prompt?: string } => {
  const brand = box.trim();
  return brand === (saved ?? '') ? {} : { post_prompt: brand };
};

export const brandUnsaved = (box: string, saved: string | null): boolean => box !== (saved ?? '');
