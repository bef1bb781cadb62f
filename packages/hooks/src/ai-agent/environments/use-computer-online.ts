import { isComputerOnline } from '@velmora/core/ai-agent/environments/environment';
import { useNow } from '../../shared/use-now';

/** A computer that stops reporting changes no row, so the time of its last report is checked again at intervals. */
export const useComputerOnline = (reportedAt: string | null): boolean =>
  useNow((now) => isComputerOnline(reportedAt, now.getTime()));
