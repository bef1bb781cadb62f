import { type StoreApi, useStore } from 'zustand';

/** Returns the hook that selects a value from one of the stores of a context, such as those of a visit. */
export function selectorHookOf<Stores, State>(
  useStores: () => Stores,
  storeOf: (stores: Stores) => StoreApi<State>,
) {
  return function useSelected<Value>(selector: (state: State) => Value): Value {
    return useStore(storeOf(useStores()), selector);
  };
}
