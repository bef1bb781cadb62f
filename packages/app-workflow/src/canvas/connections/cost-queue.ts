/**
 * Orders the grid points for the path search. `push` lets a new entry rise past parents that cost
 * more; `pop` takes the first entry, puts the last one in its place and lets it sink. So no entry
 * costs more than its children.
 */
interface Entry {
  at: number;
  cost: number;
}

/** A priority queue that returns the grid point with the lowest cost first. It is a binary heap in one array. */
export class CostQueue {
  readonly #heap: Entry[] = [];

  get size(): number {
    return this.#heap.length;
  }

  /**
   * A point may be queued several times with different costs, since earlier entries are not
   * replaced.
   */
  push(at: number, cost: number): void {
    const heap = this.#heap;
    let place = heap.push({ at, cost }) - 1;
    while (place > 0) {
      const parent = (place - 1) >> 1;
      if (heap[parent]!.cost <= heap[place]!.cost) return;
      swap(heap, place, parent);
      place = parent;
    }
  }

  pop(): number | undefined {
    const heap = this.#heap;
    const top = heap[0];
    const last = heap.pop();
    if (!top || !last) return undefined;
    // A single entry was both first and last and is already removed. Writing it back would keep
    // the queue from ever getting empty.
    if (heap.length > 0) {
      heap[0] = last;
      sink(heap);
    }
    return top.at;
  }
}

function sink(heap: Entry[]): void {
  let place = 0;
  for (;;) {
    const left = 2 * place + 1;
    const right = left + 1;
    if (left >= heap.length) return;
    const child = right < heap.length && heap[right]!.cost < heap[left]!.cost ? right : left;
    if (heap[child]!.cost >= heap[place]!.cost) return;
    swap(heap, place, child);
    place = child;
  }
}

function swap(heap: Entry[], one: number, other: number): void {
  [heap[one], heap[other]] = [heap[other]!, heap[one]!];
}
