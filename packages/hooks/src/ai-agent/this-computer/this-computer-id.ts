import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import type { ThisComputer } from '@velmora/core/platform/platform-interfaces';

// Many screens need the id that the site gave this Computer. They share one read, and switch together when
// the site, asked again after a start offline, names another id.

export interface ComputerIdFollower {
  /** Never called with the same id twice in a row. */
  onId(id: string): void;
  /** Only called while no id has been heard. One may still follow. */
  onFailed(): void;
}

interface PageId {
  read: Promise<string> | null;
  current: string | null;
  followers: Listeners<[id: string]>;
}

const pageIds = new WeakMap<ThisComputer, PageId>();

/** Returns the function that stops following. */
export function followThisComputerId(thisComputer: ThisComputer, follower: ComputerIdFollower): () => void {
  let heard: string | null = null;
  let stopped = false;
  const tell = (id: string) => {
    if (stopped || id === heard) return;
    heard = id;
    follower.onId(id);
  };

  const page = pageIdOf(thisComputer);
  const unsubscribe = page.followers.on(tell);
  readThisComputerId(thisComputer).then(
    (id) => tell(page.current ?? id),
    () => {
      if (!stopped && heard === null) follower.onFailed();
    },
  );
  return () => {
    stopped = true;
    unsubscribe();
  };
}

/** A failed read is not kept, so the next caller asks again. */
export function readThisComputerId(thisComputer: ThisComputer): Promise<string> {
  const page = pageIdOf(thisComputer);
  if (page.read) return page.read;

  const read: Promise<string> = thisComputer.id().then(
    (id) => {
      // An id that was announced during the read is the newer one.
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
