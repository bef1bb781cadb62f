import { StatusText } from '@velmora/ui/form/status-text';

/** Shown while the text of a number input is no number, and so is not saved. */
export const NO_NUMBER = '請輸入數字';

/** Says why the text in an input is not saved yet. */
export const ProblemLine = ({ problem }: { problem: string }) =>
  problem !== '' && (
    <StatusText tone="error" size="xs">
      {problem}
    </StatusText>
  );
