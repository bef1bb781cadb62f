import type { MessageBoxOptions, ShellBoxes, ShellWindow } from '../desktop-shell';
import type { StandInWindow } from './window';

export interface StandInBoxes extends ShellBoxes {
  /** Asks for the path of a file to write. */
  askWhere(path: string): Promise<string | null>;
  askForFile(window: ShellWindow): Promise<string | null>;
  /** Answers a page's own question when a test has an answer ready; a debugger may answer the others. */
  answerDialog(question: string): boolean | undefined;
  /** Runs work that may ask a person in place; see `AnsweredLater`. */
  inPlace(work: () => boolean): { leaves: boolean } | { later: Promise<boolean> };
  readonly byHand: BoxesByHand;
}

/** For tests, in which nobody presses a button. */
export interface BoxesByHand {
  /** Answers the next box: a button's number or its label, a path, or null for a cancelled one. */
  answerNext(answer: number | string | null): void;
  /** Every box so far, in its words. */
  readonly asked: readonly string[];
}

/**
 * A person cannot answer within the call that asks, since the answer comes from the browser, and the browser waits for
 * that call. So the call breaks off with the answer to come, and whoever made it runs it again once it is there.
 */
class AnsweredLater extends Error {
  readonly answer: Promise<number>;
  constructor(answer: Promise<number>) {
    super('The answer comes later.');
    this.answer = answer;
  }
}

export function createBoxes(areDrawn: boolean, front: () => StandInWindow | undefined): StandInBoxes {
  const answers: (number | string | null)[] = [];
  const asked: string[] = [];
  let known: number | undefined;

  function nextAnswer(question: string): number | string | null {
    const answer = answers.shift();
    if (answer === undefined) throw new Error(`The test has no answer to the box "${question}".`);
    return answer;
  }

  function messageByHand(options: MessageBoxOptions): number {
    const answer = nextAnswer(options.message);
    if (answer === null) return options.cancelId ?? 0;
    const button = typeof answer === 'number' ? answer : options.buttons.indexOf(answer);
    if (!options.buttons[button])
      throw new Error(`"${options.message}" has no button ${JSON.stringify(answer)}.`);
    return button;
  }

  async function message(window: ShellWindow | null, options: MessageBoxOptions): Promise<number> {
    asked.push(options.message);
    if (!areDrawn) return messageByHand(options);
    const {
      title = '',
      message: text,
      detail = '',
      buttons,
      defaultId = 0,
      cancelId = buttons.length - 1,
    } = options;
    const tab = await ((window as StandInWindow | null) ?? front())?.opened();
    if (!tab) {
      console.log(`${text}\n${detail}\nNo window can ask this, so the answer is "${buttons[cancelId]}".`);
      return cancelId;
    }
    const box = { title, message: text, detail, buttons, defaultId, cancelId };
    // The box goes with its document, and then counts as cancelled.
    return tab.desk(tab.topFrame, 'showMessage', box).catch(() => cancelId);
  }

  async function askForPath(window: ShellWindow | null, title: string, path: string): Promise<string | null> {
    asked.push(title);
    if (!areDrawn) {
      const answer = nextAnswer(title);
      return answer === null ? null : String(answer);
    }
    const tab = await ((window as StandInWindow | null) ?? front())?.opened();
    return tab?.desk(tab.topFrame, 'askForPath', { title, path }).catch(() => null) ?? null;
  }

  return {
    message,
    messageInPlace(window, options) {
      if (!areDrawn) {
        asked.push(options.message);
        return messageByHand(options);
      }
      if (known === undefined) throw new AnsweredLater(message(window, options));
      const answer = known;
      known = undefined;
      return answer;
    },
    inPlace(work) {
      try {
        return { leaves: work() };
      } catch (error) {
        if (!(error instanceof AnsweredLater)) throw error;
        return {
          later: error.answer.then((answer) => {
            known = answer;
            return work();
          }),
        };
      }
    },
    pickFolder: (window, { startAt = '' } = {}) => askForPath(window, '選擇資料夾', startAt),
    askForFile: (window) => askForPath(window, '選擇檔案', ''),
    answerDialog(question) {
      if (areDrawn || answers.length === 0) return undefined;
      asked.push(question);
      const answer = nextAnswer(question);
      return answer === 0 || answer === '確定';
    },
    askWhere: (path) => askForPath(null, '儲存檔案', path),
    byHand: { answerNext: (answer) => void answers.push(answer), asked },
  };
}
