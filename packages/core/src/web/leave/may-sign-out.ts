import type { AskToConfirm } from '../../platform/platform-interfaces';
import { systemTimers, type Timers } from '../../time/timers';
import { pageUnsavedWork } from './page-unsaved-work';

/*
 * A sign-out closes all other windows of the program. So they are first asked whether they hold something that is not
 * saved yet.
 */

/** The name of a browser lock that each window holds, and of the channel over which they talk. */
const WINDOWS = 'velmora-windows';
/** A window that does not answer within this time counts as one with unsaved work. */
const LONGEST_ANSWER_MS = 6_000;

const ONLY_ELSEWHERE = '另一個視窗還有沒儲存的內容，登出之後就會消失。仍要登出嗎？';
const ALSO_ELSEWHERE = '另一個視窗也有沒儲存的內容。';

/** The ids of this window's own questions. It receives them too, and must not answer them. */
const asked = new Set<string>();

type Message = { asks: string } | { answers: string; holdsUnsaved: boolean };

/** Lets the other windows know from now on what this one would lose if they signed out. */
export function answerOtherWindows(): void {
  void navigator.locks.request(WINDOWS, { mode: 'shared' }, () => new Promise(() => {}));
  const channel = new BroadcastChannel(WINDOWS);
  const answer = async (asks: string) => {
    const maySignOutHere = await pageUnsavedWork.mayLeave('sign-out', { ask: async () => false });
    channel.postMessage({ answers: asks, holdsUnsaved: !maySignOutHere } satisfies Message);
  };
  channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
    if ('asks' in data && !asked.has(data.asks)) void answer(data.asks);
  });
}

/** Whether the person may be signed out. Asks them once if any window would lose something. */
export async function maySignOut(
  askToConfirm: AskToConfirm,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<boolean> {
  const elsewhere = othersHoldUnsaved(timers);
  let isAsked = false;
  const may = await pageUnsavedWork.mayLeave('sign-out', {
    async ask(question) {
      isAsked = true;
      return askToConfirm.ask(((await elsewhere) ? ALSO_ELSEWHERE : '') + question);
    },
  });
  return isAsked || !(await elsewhere) ? may : askToConfirm.ask(ONLY_ELSEWHERE);
}

async function othersHoldUnsaved(timers: Pick<Timers, 'after'>): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  let unanswered = held.filter(({ name }) => name === WINDOWS).length - 1;
  if (unanswered <= 0) return false;

  const asks = crypto.randomUUID();
  asked.add(asks);
  const channel = new BroadcastChannel(WINDOWS);
  const holdUnsaved = await new Promise<boolean>((resolve) => {
    const stopWaiting = timers.after(LONGEST_ANSWER_MS, () => resolve(true));
    channel.addEventListener('message', ({ data }: MessageEvent<Message>) => {
      if (!('answers' in data) || data.answers !== asks) return;
      unanswered--;
      if (!data.holdsUnsaved && unanswered > 0) return;
      stopWaiting();
      resolve(data.holdsUnsaved);
    });
    channel.postMessage({ asks } satisfies Message);
  });
  channel.close();
  return holdUnsaved;
}
