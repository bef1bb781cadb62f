import { isLongNumber, LONG_NUMBER } from '@velmora/core/form/exact-number';
import { StatusText } from '@velmora/ui/form/status-text';

/** Why a box for a number does not save its text. */
export const numberProblem = (text: string): string => (isLongNumber(text) ? LONG_NUMBER : '請輸入數字');

/** Why the text in a box is not saved yet. */
export const ProblemLine = ({ problem }: { problem: string }) =>
  problem !== '' && (
    <StatusText tone="error" size="xs">
      {problem}
    </StatusText>
  );
