/** A value kept on the device for one person, and read for that person alone. */
export interface OwnerCopy<Value = unknown> {
  read(ownerId: string): Promise<Value | null>;
  /** Begins a write. A clear that is asked for before the write ends drops it, and the write rejects. */
  beginWrite(ownerId: string): (value: Value) => Promise<void>;
  clear(): Promise<void>;
}

export interface OwnerCopyStorage {
  /** Names the copy on the device. */
  name: string;
  read(): Promise<unknown>;
  /** Notes that a write begins. The returned function prepares it, and resolves to the one that writes the value. */
  beginPut(): () => Promise<(stored: StoredCopy) => Promise<void>>;
  delete(): Promise<void>;
}

export interface StoredCopy {
  ownerId: string;
  value: unknown;
}

/** How often each copy was cleared. Several objects stand for one copy, and a clear of one counts for all. */
const CLEARS = new Map<string, number>();

export function ownerCopyOver<Value = unknown>(storage: OwnerCopyStorage): OwnerCopy<Value> {
  const { name } = storage;
  const clears = () => CLEARS.get(name) ?? 0;

  return {
    async read(ownerId) {
      const stored = (await storage.read()) as Partial<StoredCopy> | null | undefined;
      if (typeof stored !== 'object' || stored?.ownerId !== ownerId) return null;
      return (stored.value as Value | undefined) ?? null;
    },

    beginWrite(ownerId) {
      const begunAt = clears();
      const readyPut = storage.beginPut();
      return async (value) => {
        const put = await readyPut();
        // Asked only now: a clear may have come while the put was made ready.
        if (clears() !== begunAt) throw new Error(`The kept ${name} was cleared after this write began.`);
        await put({ ownerId, value });
      };
    },

    async clear() {
      CLEARS.set(name, clears() + 1);
      await storage.delete();
    },
  };
}
