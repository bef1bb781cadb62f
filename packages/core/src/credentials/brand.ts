/**
 * Whether the Brand of a connected page can be saved. It is the code for the style of its posts, and the site calls it
 * `post_prompt`. A saved one can be changed, but not cleared.
 */
export const brandMaySave = (box: string, saved: string | null): boolean =>
  box.trim() !== '' || (saved ?? '') === '';

export const brandUnsaved = (box: string, saved: string | null): boolean => box !== (saved ?? '');
