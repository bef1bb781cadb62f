import { isDoneAfterAll } from './is-done-after-all';

/** The response to a save. If it was lost, but `read` shows that the site has kept what was sent, what was read. */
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
