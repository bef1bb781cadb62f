/** The Brand of a connected page: the site keeps it as `post_prompt`. A saved one may change, but is never cleared. */
export const brandMaySave = (box: string, saved: string | null): boolean =>
  box.trim() !== '' || (saved ?? '') === '';

/** Empty when the Brand was not changed here: sending it would undo a newer one that another window saved. */
export const brandBody = (box: string, saved: string | null): { post_prompt?: string } => {
  const brand = box.trim();
  return brand === (saved ?? '') ? {} : { post_prompt: brand };
};

export const brandUnsaved = (box: string, saved: string | null): boolean => box !== (saved ?? '');
