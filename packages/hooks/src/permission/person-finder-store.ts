import { createLatestGate } from '@velmora/core/async/latest-gate';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import type { FinderStatus } from '@velmora/core/permission/grantee-picks';
import type { GranteeCandidate, NamedPerson } from '@velmora/core/permission/permission-answer';
import type { Timers } from '@velmora/core/time/timers';
import { createTypingPause } from '@velmora/core/workspace/typing-pause';
import { createStore, type StoreApi } from 'zustand/vanilla';

const WHOLE_EMAIL = /^[^\s@]+@[^\s@.]+(\.[^\s@.]+)+$/;

export type FindPerson = (email: string) => Promise<NamedPerson | null>;

/** The functions are called at every search and every response. */
export interface PersonFinderParts {
  read(): FindPerson | null | undefined;
  /** Whether people can be found by email address now. */
  isOn(): boolean;
  /** Returns why a found person cannot be used, or null. */
  refusalOf?(person: NamedPerson): string | null;
}

export interface PersonFinderState {
  /** In the order in which they were found. Each contains the email address that was searched. */
  found: readonly GranteeCandidate[];
  status: FinderStatus;
  refusal: string;
}

export interface PersonFinder {
  store: StoreApi<PersonFinderState>;
  search(typed: string): void;
  /** Removes the people who were found. */
  forget(): void;
  dispose(): void;
  /** Replaces the functions with which the finder was created. */
  follow(next: PersonFinderParts): void;
}

/** Finds registered people by their complete email address, because the site never lists all people. */
export function createPersonFinderStore(first: PersonFinderParts, timers?: Timers): PersonFinder {
  const store = createStore<PersonFinderState>(() => ({ found: [], status: 'idle', refusal: '' }));
  const gate = createLatestGate();
  const pause = createTypingPause<() => Promise<void>>((ask) => void ask(), { timers });
  let parts = first;

  const drop = () => {
    pause.stop();
    gate.begin();
  };

  async function ask(read: FindPerson, email: string) {
    const isNewest = gate.begin();
    try {
      const person = await read(email);
      if (isNewest()) showResult(person, email);
    } catch {
      if (isNewest()) store.setState({ status: 'failed' });
    }
  }

  function showResult(person: NamedPerson | null, email: string) {
    if (!person) return store.setState({ status: 'none' });
    const refusal = parts.refusalOf?.(person) ?? null;
    if (refusal !== null) return store.setState({ status: 'refused', refusal });
    const { found } = store.getState();
    const isKnown = found.some(({ id }) => id === person.id);
    const row = { kind: MEMBER_KIND, id: person.id, name: person.name, email };
    store.setState({ status: 'idle', found: isKnown ? found : [...found, row] });
  }

  return {
    store,
    search(typed) {
      if (!parts.isOn()) return;
      const email = typed.trim();
      // Opening or closing the list empties the input, which must not stop a search.
      if (email === '') {
        if (store.getState().status !== 'searching') store.setState({ status: 'idle' });
        return;
      }
      drop();
      if (!WHOLE_EMAIL.test(email)) return store.setState({ status: 'partial' });
      const read = parts.read();
      store.setState({ status: read ? 'searching' : 'failed' });
      if (read) pause.typed(() => ask(read, email));
    },
    forget() {
      drop();
      store.setState({ found: [], status: 'idle' });
    },
    dispose: drop,
    follow(next) {
      parts = next;
    },
  };
}
