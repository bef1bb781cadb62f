import type { ClientWork } from '../../services/services';
import { useScheduledOnce, type Schedule } from '../use-scheduled-once';

export interface OfflineKeep {
  personId: string;
  keep: ClientWork['keepOffline'];
  schedule?: Schedule;
}

/** Asks the client to store the workspace for offline use. */
export function useOfflineKeep({ personId, keep, schedule }: OfflineKeep): void {
  useScheduledOnce(keep && (() => keep(personId)), schedule);
}
