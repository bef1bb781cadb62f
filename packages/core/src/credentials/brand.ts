/** The Brand of a connected page: the site keeps it as `post_prompt`. A saved one may change, but is never cleared. */
export const brandMaySave = (box: string, saved: string | null): boolean =>
  box.trim() !== '' || (saved ?? '') === '';

/** Empty while the Brand is the saved one: another window may have given the page a newer one. */
export const brandBody = (box: string, saved: string | null): { post_prompt?: string } => {
  const brand = box.trim();
  return brand === (saved ?? '') ? {} : { post_prompt: brand };
};

export const brandUnsaved = (box: string, saved: string | null): boolean => box !== (saved ?? '');
