import { isDoneAfterAll } from './is-done-after-all';

/** Returns the response to a save. If that was lost, but `read` shows the change at the site, returns what was read. */
export async function answerAfterAll<Answer>(
  save: Promise<Answer>,
  read: () => Promise<Answer>,
  isKept: (now: Answer) => boolean,
): Promise<Answer> {
  try {
    return await save;
  } catch (error) {
    const held: Answer[] = [];
    const look = async () => {
      held[0] = await read();
      return isKept(held[0]);
    };
    if (await isDoneAfterAll(error, look)) return held[0]!;
    throw error;
  }
}
