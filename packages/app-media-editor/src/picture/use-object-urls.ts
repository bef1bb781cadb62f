import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Returns the object URLs of picked files. A file keeps its URL until it is removed from the list. */
export function useObjectUrls(files: readonly File[]): ReadonlyMap<File, string> {
  const [{ addresses, hold }] = useState(createObjectUrls);
  useLayoutEffect(() => hold(files), [hold, files]);
  useLayoutEffect(() => () => hold([]), [hold]);
  return useStore(addresses);
}

function createObjectUrls() {
  const addresses = createStore<ReadonlyMap<File, string>>(() => new Map());
  return {
    addresses,
    /** Creates URLs for new files, and revokes those of removed ones. */
    hold(files: readonly File[]) {
      const current = addresses.getState();
      const wanted = new Set(files);
      const gone = [...current].filter(([file]) => !wanted.has(file));
      if (gone.length === 0 && current.size === wanted.size) return;
      for (const [, address] of gone) URL.revokeObjectURL(address);
      const next = [...wanted].map((file) => [file, current.get(file) ?? URL.createObjectURL(file)] as const);
      addresses.setState(new Map(next), true);
    },
  };
}
