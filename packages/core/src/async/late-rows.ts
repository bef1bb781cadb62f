/** How long the row of a press may take to sync. */
const SYNC_WAIT_MS = 10_000;

/**
 * Recognises a synced row that only has the value of an own earlier press. A switch that showed it would jump back until
 * the row of the newest press has synced, and the next press would do the reverse. `key` names the switch.
 */
export function createLateRows() {
  const presses = new Map<string, { value: string; at: number }[]>();
  return {
    pressed(key: string, value: string): void {
      presses.set(key, [...(presses.get(key) ?? []), { value, at: Date.now() }]);
    },
    /** Must be asked once for each row that has changed. */
    isLate(key: string, value: string): boolean {
      const recent = (presses.get(key) ?? []).filter(({ at }) => Date.now() - at < SYNC_WAIT_MS);
      const place = recent.findIndex((press) => press.value === value);
      presses.set(key, recent.slice(place + 1));
      return place !== -1 && place < recent.length - 1;
    },
  };
}
