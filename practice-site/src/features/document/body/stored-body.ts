import { defineLiveBody } from '../../../shared/live-body/define-live-body';

export const channelOfPage = (pageId: string) => `document.page.${pageId}`;

export const pageBody = defineLiveBody({
  type: 'App\\Document\\Page',
  copies: 'page_cached_copies',
  channelOf: channelOfPage,
  event: 'page.updated',
});
