import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';

// Many screens need the id that the site gave this Computer. They share one read, and are all told when the id changes,
// which can happen after a start offline.

export interface ComputerIdFollower {
  /** Never called twice in a row with the same id. */
  onId(id: string): void;
  /** Only called while no id is known. An id may still come later. */
  onFailed(): void;
}

interface PageId {
  read: Promise<string> | null;
  current: string | null;
  followers: Listeners<[id: string]>;
}

const pageIds = new WeakMap<ThisComputer, PageId>();

/** Calls the follower with the id and after each change of it. Returns the function that ends this. */
export function followThisComputerId(thisComputer: ThisComputer, follower: ComputerIdFollower): () => void {
  let lastId: string | null = null;
  let stopped = false;
  const tell = (id: string) => {
    if (stopped || id === lastId) return;
    lastId = id;
    follower.onId(id);
  };

  const page = pageIdOf(thisComputer);
  const unsubscribe = page.followers.on(tell);
  readThisComputerId(thisComputer).then(
    (id) => tell(page.current ?? id),
    () => {
      if (!stopped && lastId === null) follower.onFailed();
    },
  );
  return () => {
    stopped = true;
    unsubscribe();
  };
}

/** A failed read is not cached, so the next call reads again. */
export function readThisComputerId(thisComputer: ThisComputer): Promise<string> {
  const page = pageIdOf(thisComputer);
  if (page.read) return page.read;

  const read: Promise<string> = thisComputer.id().then(
    (id) => {
      // If another id was announced during the read, that one is newer.
      if (page.read === read) switchTo(page, id);
      return page.current ?? id;
    },
    (error: unknown) => {
      if (page.read === read) page.read = null;
      throw error;
    },
  );
  page.read = read;
  return read;
}

function pageIdOf(thisComputer: ThisComputer): PageId {
  const known = pageIds.get(thisComputer);
  if (known) return known;
  const page: PageId = { read: null, current: null, followers: createListeners() };
  pageIds.set(thisComputer, page);
  thisComputer.subscribe((id) => switchTo(page, id));
  return page;
}

function switchTo(page: PageId, id: string): void {
  page.read = Promise.resolve(id);
  page.current = id;
  page.followers.tell(id);
}
