import type { Read } from '@velmora/core/async/read';
import type { ReactNode } from 'react';
import { ReadFailed } from './read-failed';

/** In the place of a value that is not there. `reading` holds its place during the first read. */
export const NotRead = ({ read, reading }: { read: Read<unknown>; reading: ReactNode }) =>
  read.state === 'reading' ? reading : <ReadFailed read={read} />;
