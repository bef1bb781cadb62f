import type { AiConversationRow } from '../rows';
import type { Work } from '../work/work';

/** Something that the agent can be told to do. Another feature adds its own with `services.agent.addOrder`. */
export interface Order {
  /**
   * An example of what to type. With `does`, which says what then happens, it is a line of the agent's list of orders.
   */
  example: string;
  does: string;
  /** Lists the order under "/". The key can then be typed in place of the example. */
  skill?: { key: string; label: string };
  /** Returns the job that the words ask for, or null if they are not this order. */
  read(words: string, conversation: AiConversationRow): Job | null;
}

export interface Job {
  /** Becomes the title of a conversation that has none yet. */
  title: string;
  /**
   * Whether it works in an Environment or a browser. On 自動 it then starts a task, and in Chat Mode it asks to start
   * one.
   */
  needsTask?: boolean;
  /** Whether the reply leaves out its usual first line, which says that this agent follows a script. */
  skipsOpening?: boolean;
  run(work: Work): Promise<void>;
}

/** The `read` of an order that one pattern recognises. `jobOf` gets the pattern's groups. */
export const matching =
  (pattern: RegExp, jobOf: (...groups: string[]) => Job): Order['read'] =>
  (words) => {
    const match = pattern.exec(words);
    return match && jobOf(...match.slice(1).map((group) => group ?? ''));
  };

/** A task of one goal with one Subtask, both named `title`. */
export const oneStepTask = (title: string, run: Job['run']): Job => ({
  title,
  needsTask: true,
  run: (work) => work.inOneStep(title, run),
});
