export const UNSENT_BEFORE_RESTORE = '目前的內文還沒存起來，所以沒有還原。請確認連線之後再試一次。';

/**
 * Before a restore, the site stores the current body in the history. Unsent changes would be lost for good, so they are
 * sent first. Throws if `copyWaiting` still returns true after that, because the site then lacks the newest body.
 */
export async function sendBeforeRestore(
  send: () => Promise<unknown>,
  copyWaiting: () => boolean,
): Promise<void> {
  await send();
  if (copyWaiting()) throw new Error(UNSENT_BEFORE_RESTORE);
}
