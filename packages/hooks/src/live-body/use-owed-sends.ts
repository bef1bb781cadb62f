import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { usePageServices } from '../page/page-services-context';
import { createOwedSends } from './owed-sends';

/** Kept when the person leaves the app that has unsent changes. */
export const owedSendsOf = oncePerPage(({ signOutHasBegun }) => createOwedSends({ signOutHasBegun }));

export const useOwedSends = () => owedSendsOf(usePageServices());
