/** On a busy computer, the browser may never report that the page is idle. */
const LONGEST_WAIT_MS = 200;

export type DrawBacklog = ReturnType<typeof createDrawBacklog>;

/** Renders the blocks outside the view one after another, the newest first, while the page is idle. */
export function createDrawBacklog() {
  const waiting = new Set<{ place: number; draw: () => void }>();
  let idleCallback: number | null = null;

  function schedule() {
    if (idleCallback !== null) cancelIdleCallback(idleCallback);
    idleCallback = waiting.size === 0 ? null : requestIdleCallback(drawNewest, { timeout: LONGEST_WAIT_MS });
  }

  function drawNewest() {
    idleCallback = null;
    [...waiting].reduce((newest, block) => (block.place > newest.place ? block : newest)).draw();
  }

  return {
    /**
     * The block must call the returned function when it is rendered or unmounted. Only then is the next one rendered.
     */
    add(place: number, draw: () => void): () => void {
      const block = { place, draw };
      waiting.add(block);
      if (idleCallback === null) schedule();
      return () => {
        waiting.delete(block);
        if (idleCallback === null || waiting.size === 0) schedule();
      };
    },
  };
}
