import { isComputerOnline } from '@velmora/core/ai-agent/environments/work-folder';
import { useNow } from '../../shared/use-now';

/** A computer that stops reporting changes no row, so its last report is judged again now and then. */
export const useComputerOnline = (reportedAt: string | null): boolean =>
  useNow((now) => isComputerOnline(reportedAt, now.getTime()));
