import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { usePageServices } from '../page/page-services-context';
import { createBackgroundSender } from './background-sender';

/** Sends the changes that were not sent before their app was closed. There is one sender for the page. */
export const backgroundSenderOf = oncePerPage(({ signOutHasBegun }) =>
  createBackgroundSender({ signOutHasBegun }),
);

export const useBackgroundSender = () => backgroundSenderOf(usePageServices());
