/** Holds a value that can be replaced without drawing anything again. */
export interface Holder<T> {
  read(): T;
  set(next: T): void;
}

export function holdValue<T>(first: T): Holder<T> {
  let value = first;
  return {
    read: () => value,
    set(next) {
      value = next;
    },
  };
}
