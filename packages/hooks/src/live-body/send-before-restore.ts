export const UNSENT_BEFORE_RESTORE = '目前的內文還沒存起來，所以沒有還原。請確認連線之後再試一次。';

/** The site records the present body before a restore. One that it never received would be wiped out for good. */
export async function sendBeforeRestore(
  send: () => Promise<unknown>,
  copyWaiting: () => boolean,
): Promise<void> {
  await send();
  if (copyWaiting()) throw new Error(UNSENT_BEFORE_RESTORE);
}
