/** A value that is stored on the device for one person, and only returned for that person. */
export interface OwnerCopy<Value = unknown> {
  read(ownerId: string): Promise<Value | null>;
  /** Begins a write. If `clear` is called before the value is stored, the write rejects and stores nothing. */
  beginWrite(ownerId: string): (value: Value) => Promise<void>;
  clear(): Promise<void>;
}

export interface OwnerCopyStorage {
  /** The name of the copy on the device. */
  name: string;
  read(): Promise<unknown>;
  /**
   * Marks the beginning of a write. Returns a function that prepares it and resolves to the function that stores the
   * value.
   */
  beginPut(): () => Promise<(stored: StoredCopy) => Promise<void>>;
  delete(): Promise<void>;
}

export interface StoredCopy {
  ownerId: string;
  value: unknown;
}

/** How often each copy was cleared. There may be several objects for the same copy, and a clear applies to all. */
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
        // Checked after the preparation, because the copy may have been cleared meanwhile.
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
