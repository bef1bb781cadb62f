/** Whether both lists have the same objects in the same order. This is quick even for 100,000 of them. */
export const isSameList = <Item>(one: readonly Item[], other: readonly Item[]): boolean =>
  one === other || (one.length === other.length && one.every((item, place) => item === other[place]));
