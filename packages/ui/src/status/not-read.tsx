import type { Read } from '@velmora/core/async/read';
import type { ReactNode } from 'react';
import { ReadFailed } from './read-failed';

/** Shown in place of a value that is not read yet or could not be read. `reading` is shown during the first read. */
export const NotRead = ({ read, reading }: { read: Read<unknown>; reading: ReactNode }) =>
  read.state === 'reading' ? reading : <ReadFailed read={read} />;
