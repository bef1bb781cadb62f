import type { MessageBoxOptions, ShellBoxes, ShellWindow } from '../desktop-shell';
import type { StandInWindow } from './window';

export interface StandInBoxes extends ShellBoxes {
  /** Asks the person where to save a file, and returns its path. */
  askWhere(path: string): Promise<string | null>;
  askForFile(window: ShellWindow): Promise<string | null>;
  /**
   * Returns the prepared answer of a test to a page's own dialog. Undefined if there is none; a debugger may then
   * answer it.
   */
  answerDialog(question: string): boolean | undefined;
  /** Runs `work`, which may have to ask a person while it runs; see `AnsweredLater`. */
  inPlace(work: () => boolean): { leaves: boolean } | { later: Promise<boolean> };
  readonly controls: BoxControls;
}

/** Lets a test answer the dialogs, since nobody presses a button. */
export interface BoxControls {
  /** Prepares the answer to the next dialog: a button's number or its label, a path, or null to cancel. */
  answerNext(answer: number | string | null): void;
  /** The texts of every dialog so far. */
  readonly asked: readonly string[];
}

/**
 * Thrown when a synchronous call must ask the person. The answer comes from the browser, which waits for this very
 * call. So the call is aborted, and its caller runs it again once the answer has arrived.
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
  let personsAnswer: number | undefined;

  function nextAnswer(question: string): number | string | null {
    const answer = answers.shift();
    if (answer === undefined) throw new Error(`The test has no answer to the box "${question}".`);
    return answer;
  }

  function preparedMessageAnswer(options: MessageBoxOptions): number {
    const answer = nextAnswer(options.message);
    if (answer === null) return options.cancelId ?? 0;
    const button = typeof answer === 'number' ? answer : options.buttons.indexOf(answer);
    if (!options.buttons[button])
      throw new Error(`"${options.message}" has no button ${JSON.stringify(answer)}.`);
    return button;
  }

  async function message(window: ShellWindow | null, options: MessageBoxOptions): Promise<number> {
    asked.push(options.message);
    if (!areDrawn) return preparedMessageAnswer(options);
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
    // The dialog disappears with its document, and then counts as cancelled.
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
        return preparedMessageAnswer(options);
      }
      if (personsAnswer === undefined) throw new AnsweredLater(message(window, options));
      const answer = personsAnswer;
      personsAnswer = undefined;
      return answer;
    },
    inPlace(work) {
      try {
        return { leaves: work() };
      } catch (error) {
        if (!(error instanceof AnsweredLater)) throw error;
        return {
          later: error.answer.then((answer) => {
            personsAnswer = answer;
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
    controls: { answerNext: (answer) => void answers.push(answer), asked },
  };
}
