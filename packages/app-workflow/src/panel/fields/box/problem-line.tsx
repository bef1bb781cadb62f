import { isLongNumber, LONG_NUMBER } from '@velmora/core/form/exact-number';
import { StatusText } from '@velmora/ui/form/status-text';

/** Returns the reason why a number input does not save its text. */
export const numberProblem = (text: string): string => (isLongNumber(text) ? LONG_NUMBER : '請輸入數字');

/** Says why the text in an input is not saved yet. */
export const ProblemLine = ({ problem }: { problem: string }) =>
  problem !== '' && (
    <StatusText tone="error" size="xs">
      {problem}
    </StatusText>
  );
