/** A plain box of one value: taking another draws nothing and tells nobody. */
export interface Holder<T> {
  read(): T;
  take(next: T): void;
}

export function holdValue<T>(first: T): Holder<T> {
  let value = first;
  return {
    read: () => value,
    take(next) {
      value = next;
    },
  };
}
