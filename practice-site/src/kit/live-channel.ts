import type { PersonRow } from '../shared/people';
import type { Site } from './site';

/** A channel of the live socket. One that no feature declares is refused to everybody. */
export interface LiveChannel {
  /** Without the protocol's prefix; `:name` stands for one part between dots. */
  name: string;
  isPresence?: boolean;
  admits(person: PersonRow, params: Record<string, string>, site: Site): boolean;
}

/** The private channel that all of a person's windows are on. */
export const channelOfPerson = (personId: string) => `App.User.User.${personId}`;
