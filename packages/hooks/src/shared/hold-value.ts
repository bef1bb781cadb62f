/** Holds a value that can be replaced without drawing anything again. */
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
