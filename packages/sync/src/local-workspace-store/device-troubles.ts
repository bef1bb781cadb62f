import { createStore, type StoreApi } from 'zustand/vanilla';

/** Problems that prevent rows from being synced to this device, and that only the person can solve. */
export interface DeviceTroubles {
  /** The time since when nothing could be written to this computer's storage, or null. Usually the disk is full. */
  storageFailedAt: number | null;
  /**
   * By how many milliseconds the clock is fast, or null. The sync service's tokens then seem to have expired when
   * they arrive.
   */
  clockIsFastBy: number | null;
}

export type DeviceTroublesStore = StoreApi<DeviceTroubles>;

export const createDeviceTroubles = (): DeviceTroublesStore =>
  createStore<DeviceTroubles>()(() => ({ storageFailedAt: null, clockIsFastBy: null }));
