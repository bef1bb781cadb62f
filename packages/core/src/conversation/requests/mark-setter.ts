/*
 * Sets the starred or archived mark of a conversation to a wanted value: `toggleTo` gets that
 * value and the flip request, and the flip carries a read of the current mark.
 */
import type * as v from 'valibot';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { valueOrNull } from '../../http/request-outcome';
import { toggleTo } from '../../http/toggle-to';

type Mark = 'is_starred' | 'is_archived';
type Marks = Partial<Record<Mark, unknown>>;

interface Read {
  method: 'GET';
  path: string;
  answer: v.GenericSchema<unknown, { data: Marks }>;
}

interface Flip {
  method: 'POST';
  path: string;
  whenLost: 'if-missing';
  answer: v.GenericSchema<unknown, Marks>;
}

/** Returns a function that sets a mark of a conversation, which the site can only flip. */
export const markSetter =
  (mark: Mark, read: Read, flip: Flip) =>
  (http: HttpClient, conversationId: string, wanted: boolean): Promise<boolean | null> =>
    valueOrNull(`setting ${mark} of a conversation`, async () => {
      const asked = { params: { conversationId } };
      // Answers in the shape of the flip's own response if the mark already has the wanted value,
      // such as `{ is_starred: true }`, and with null otherwise.
      const look = async () =>
        (await call(http, read, asked)).data[mark] === wanted ? { [mark]: wanted } : null;
      // A flip whose answer lacks the mark counts as false.
      await toggleTo(wanted, async () => (await call(http, flip, { ...asked, look }))[mark] === true);
      return wanted;
    });
