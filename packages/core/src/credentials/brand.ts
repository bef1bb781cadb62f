/** The Brand of a connected page: the site keeps it as `post_prompt`. A saved one may change, but is never cleared. */
export const brandMaySave = (box: string, saved: string | null): boolean =>
  box.trim() !== '' || (saved ?? '') === '';

export const brandBody = (box: string): { post_prompt: string | null } => ({
  post_prompt: box.trim() || null,
});

export const brandUnsaved = (box: string, saved: string | null): boolean => box !== (saved ?? '');
