import { expect, onTestFinished } from 'vitest';

export interface ConsoleErrors {
  /** Waits for an error with these words, which then no longer fails the test. */
  expectError(words: string | RegExp): Promise<void>;
}

/** Fails the test at its end for each `console.error` that it did not expect. React reports its faults there. */
export function watchConsoleErrors(): ConsoleErrors {
  const original = console.error;
  const logged: string[] = [];
  const expected: (string | RegExp)[] = [];
  const holds = (line: string, words: string | RegExp) =>
    typeof words === 'string' ? line.includes(words) : words.test(line);

  console.error = (...parts: unknown[]) => {
    logged.push(parts.map(textOf).join(' '));
  };
  onTestFinished(() => {
    console.error = original;
    const unexpected = logged.filter((line) => !expected.some((words) => holds(line, words)));
    if (unexpected.length > 0) throw new Error(`Unexpected console errors:\n${unexpected.join('\n')}`);
  });

  return {
    async expectError(words) {
      expected.push(words);
      await expect
        .poll(() => logged.some((line) => holds(line, words)), { message: `a console error with ${words}` })
        .toBe(true);
    },
  };
}

/** Adds the cause of an error, because a failed fetch says only there what happened. */
function textOf(part: unknown): string {
  if (!(part instanceof Error)) return String(part);
  return part.cause === undefined ? part.stack! : `${part.stack}\nCaused by ${textOf(part.cause)}`;
}
