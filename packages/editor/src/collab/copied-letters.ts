import * as Y from 'yjs';

/** Letters that follow one another, written as a copy of others that follow one another. */
export interface Copy {
  id: Y.ID;
  original: Y.ID;
  length: number;
}

/** Copies of copies are followed so far. More than that is no honest body. */
const LONGEST_CHAIN = 10_000;

export interface CopiedLetters {
  /** Call it in a transaction, for what was just written. */
  note(copies: readonly Copy[]): void;
  /** The copies that came in with this transaction. */
  learn(transaction: Y.Transaction): Copy[];
  isCopy(letter: Y.ID): boolean;
  /** The first one stays, in every window. */
  copiesOf(letter: Y.ID): Y.ID[];
  hasRivals(copy: Copy): boolean;
  rivalsOf(letter: Y.ID): Y.ID[];
  /** The letter that stands for this one now. */
  standInFor(letter: Y.ID): Y.ID;
}

/**
 * Yjs cannot move words: to split, join, drag or retype a line, it deletes them and writes a copy. So each copy says in
 * the document from which letters it was made.
 */
export function followCopiedLetters(doc: Y.Doc): CopiedLetters {
  const stored = doc.getMap<number[][]>('copies');
  const byCopy = createIndex(({ id }) => id);
  const byOriginal = createIndex(({ original }) => original);

  const originalOf = (letter: Y.ID): Y.ID | undefined => {
    const [copy] = byCopy.at(letter);
    return copy && shifted(copy.original, letter.clock - copy.id.clock);
  };
  const copiesOf = (letter: Y.ID): Y.ID[] =>
    byOriginal
      .at(letter)
      .map(({ id, original }) => shifted(id, letter.clock - original.clock))
      .sort((a, b) => a.client - b.client || a.clock - b.clock);

  /** Returns false for a copy that is known already. */
  function add(copy: Copy): boolean {
    if (byCopy.at(copy.id, copy.length).length > 0) return false;
    byCopy.add(copy);
    byOriginal.add(copy);
    return true;
  }

  function standInFor(letter: Y.ID): Y.ID {
    let steps = LONGEST_CHAIN;
    let found = letter;
    for (let next = originalOf(found); next && steps > 0; next = originalOf(found), steps--) found = next;
    for (let [next] = copiesOf(found); next && steps > 0; [next] = copiesOf(found), steps--) found = next;
    return found;
  }

  const hasRivals = ({ original, length }: Copy): boolean =>
    byOriginal.at(original, length).length > 1 || byCopy.at(original, length).some(hasRivals);

  return {
    isCopy: (letter) => byCopy.at(letter).length > 0,
    copiesOf,

    note(found) {
      const copies = found.filter(add);
      if (copies.length === 0) return;
      const { client, clock } = copies[0]!.id;
      stored.set(
        `${client}.${clock}`,
        copies.map(({ id, original, length }) => [
          id.client,
          id.clock,
          original.client,
          original.clock,
          length,
        ]),
      );
    },

    learn({ changed }) {
      const names = [...(changed.get(stored as never) ?? [])] as string[];
      return names.flatMap((name) => copiesIn(stored.get(name)).filter(add));
    },

    hasRivals,
    rivalsOf(letter) {
      let root = letter;
      for (let next = originalOf(root); next; next = originalOf(root)) root = next;
      const stays = standInFor(letter);
      const all = [root];
      for (let at = 0; at < all.length; at++) all.push(...copiesOf(all[at]!));
      return all.filter((each) => !Y.compareIDs(each, stays));
    },

    standInFor,
  };
}

export const shifted = ({ client, clock }: Y.ID, by: number) => Y.createID(client, clock + by);

/** What another window has sent may be anything. */
function copiesIn(value: unknown): Copy[] {
  return (Array.isArray(value) ? value : []).flatMap((numbers): Copy[] => {
    if (!Array.isArray(numbers) || !numbers.every(Number.isSafeInteger)) return [];
    const [client, clock, ofClient, ofClock, length] = numbers;
    return length > 0
      ? [{ id: Y.createID(client, clock), original: Y.createID(ofClient, ofClock), length }]
      : [];
  });
}

/** Finds copies by their own letters, or by the original ones. */
function createIndex(start: (copy: Copy) => Y.ID) {
  const byClient = new Map<number, Copy[]>();
  let longest = 0;

  function firstFrom(copies: readonly Copy[], clock: number): number {
    let [low, high] = [0, copies.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (start(copies[middle]!).clock < clock) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  return {
    add(copy: Copy): void {
      const { client, clock } = start(copy);
      const copies = byClient.get(client) ?? [];
      byClient.set(client, copies);
      copies.splice(firstFrom(copies, clock), 0, copy);
      longest = Math.max(longest, copy.length);
    },
    /** The copies that have any of these letters. */
    at({ client, clock }: Y.ID, length = 1): Copy[] {
      const copies = byClient.get(client) ?? [];
      const from = firstFrom(copies, clock - longest + 1);
      return copies
        .slice(from, firstFrom(copies, clock + length))
        .filter((copy) => start(copy).clock + copy.length > clock);
    },
  };
}
