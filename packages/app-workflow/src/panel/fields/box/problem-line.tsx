import { StatusText } from '@velmora/ui/form/status-text';

export const NO_NUMBER = '請輸入數字';

/** Why the text in a box is not saved yet. */
export const ProblemLine = ({ problem }: { problem: string }) =>
  problem !== '' && (
    <StatusText tone="error" size="xs">
      {problem}
    </StatusText>
  );
