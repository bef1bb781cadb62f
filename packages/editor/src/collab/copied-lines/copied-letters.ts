import * as Y from 'yjs';
import { shifted } from './yjs-items';

/** A sequence of letters that was written as a copy of another sequence. */
export interface Copy {
  id: Y.ID;
  original: Y.ID;
  length: number;
  /** Whether the originals were at the end of their text, in the version that the copying window had. */
  reachesEnd: boolean;
}

/** Limits how far copies of copies are followed, because data from another window may contain a cycle. */
const LONGEST_CHAIN = 1000;

export interface CopiedLetters {
  /** Must be called in a transaction, with the copies that were just written. */
  note(copies: readonly Copy[]): void;
  /** Returns the copies that arrived with this transaction. */
  learn(transaction: Y.Transaction): Copy[];
  isCopy(letter: Y.ID): boolean;
  /**
   * Returns the newest copy of each window. A window copies a letter again after an undo, when its earlier copy is
   * already deleted.
   */
  copiesOf(letter: Y.ID): Y.ID[];
  /** Returns the copies of a letter and their copies. */
  allCopiesOf(letter: Y.ID): Y.ID[];
  /** Whether somebody has copied this letter as the last one of its text. */
  wasLast(letter: Y.ID): boolean;
  /**
   * Of a letter, its copies and their copies, only one is kept. Returns that one, which is the same in every window.
   * For a letter without copies, that is the letter itself.
   */
  keptCopyOf(letter: Y.ID): Y.ID;
  /** Returns the letter, its copies and their copies. The one that is kept comes first. */
  familyOf(letter: Y.ID): Y.ID[];
  /** Whether several windows have copied any of the originals, or of their originals. */
  hasRivals(copy: Copy): boolean;
}

/**
 * Yjs cannot move text: to split, join, drag or retype a line, the line is deleted and a copy is written. So the
 * document also stores from which letters each copy was made.
 */
export function followCopiedLetters(doc: Y.Doc): CopiedLetters {
  const stored = doc.getMap<number[][]>('copies');
  const byCopy = createIndex(({ id }) => id);
  const byOriginal = createIndex(({ original }) => original);

  const originalsOf = (letter: Y.ID): Y.ID[] =>
    byCopy.at(letter).map(({ id, original }) => shifted(original, letter.clock - id.clock));
  const copiesOf = (letter: Y.ID): Y.ID[] =>
    byOriginal
      .at(letter)
      .map(({ id, original }) => shifted(id, letter.clock - original.clock))
      .sort((a, b) => a.client - b.client || b.clock - a.clock)
      .filter((copy, index, copies) => copy.client !== copies[index - 1]?.client);

  function allCopiesOf(letter: Y.ID): Y.ID[] {
    const all = copiesOf(letter);
    for (let at = 0; at < all.length && at < LONGEST_CHAIN; at++) all.push(...copiesOf(all[at]!));
    return all;
  }

  /** Returns false if the copy is already known. */
  function add(copy: Copy): boolean {
    if (byCopy.at(copy.id, copy.length).length > 0) return false;
    byCopy.add(copy);
    byOriginal.add(copy);
    return true;
  }

  function lastOf(letter: Y.ID, step: (letter: Y.ID) => Y.ID[]): Y.ID {
    let last = letter;
    for (let steps = 0; steps < LONGEST_CHAIN; steps++) {
      const [next] = step(last);
      if (!next) break;
      last = next;
    }
    return last;
  }

  const keptCopyOf = (letter: Y.ID) => lastOf(lastOf(letter, originalsOf), copiesOf);

  return {
    isCopy: (letter) => byCopy.at(letter).length > 0,
    copiesOf,
    allCopiesOf,
    keptCopyOf,

    note(found) {
      const copies = found.filter(add);
      if (copies.length === 0) return;
      const { client, clock } = copies[0]!.id;
      stored.set(`${client}.${clock}`, listsOf(copies));
    },

    learn({ changed }) {
      const names = [...(changed.get(stored as never) ?? [])] as string[];
      return names.flatMap((name) => copiesIn(stored.get(name), doc).filter(add));
    },

    wasLast: (letter) =>
      byOriginal
        .at(letter)
        .some(
          ({ original, length, reachesEnd }) => reachesEnd && original.clock + length === letter.clock + 1,
        ),

    familyOf(letter) {
      const stays = keptCopyOf(letter);
      const first = lastOf(letter, originalsOf);
      return [stays, ...[first, ...allCopiesOf(first)].filter((each) => !Y.compareIDs(each, stays))];
    },

    hasRivals(copy) {
      const chain = [copy];
      for (let at = 0; at < chain.length && at < LONGEST_CHAIN; at++) {
        const { original, length } = chain[at]!;
        if (new Set(byOriginal.at(original, length).map(({ id }) => id.client)).size > 1) return true;
        chain.push(...byCopy.at(original, length));
      }
      return false;
    },
  };
}

/**
 * Returns one list for each pair of clients: first the two clients, then three numbers for each copy. The length is
 * negative if the copy reaches the end of its text.
 */
function listsOf(copies: readonly Copy[]): number[][] {
  const lists = new Map<string, number[]>();
  for (const { id, original, length, reachesEnd } of copies) {
    const pair = `${id.client}.${original.client}`;
    const list = lists.get(pair) ?? [id.client, original.client];
    list.push(id.clock, original.clock, reachesEnd ? -length : length);
    lists.set(pair, list);
  }
  return [...lists.values()];
}

/** Everything is checked, because the data comes from another window. */
function copiesIn(value: unknown, { store }: Y.Doc): Copy[] {
  return (Array.isArray(value) ? value : []).flatMap((list) => {
    const copies: Copy[] = [];
    if (!Array.isArray(list) || !list.every(Number.isSafeInteger)) return copies;
    const [client, ofClient, ...rest] = list as number[];
    for (let at = 0; at + 2 < rest.length; at += 3) {
      const [clock, ofClock, size] = rest.slice(at, at + 3) as [number, number, number];
      const length = Math.abs(size);
      const id = Y.createID(client!, clock);
      if (length > 0 && clock + length <= Y.getState(store, client!))
        copies.push({ id, original: Y.createID(ofClient!, ofClock), length, reachesEnd: size < 0 });
    }
    return copies;
  });
}

/** Finds copies by their own letters or by the original ones, depending on `start`. */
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
    /** Returns the copies that contain any of these letters. */
    at({ client, clock }: Y.ID, length = 1): Copy[] {
      const copies = byClient.get(client) ?? [];
      const from = firstFrom(copies, clock - longest + 1);
      return copies
        .slice(from, firstFrom(copies, clock + length))
        .filter((copy) => start(copy).clock + copy.length > clock);
    },
  };
}
