/*
 * Sets up the live body of pages, with its copies, channel and event.
 */
import { pageChannelName } from '@velmora/core/document/page-channel';
import { defineLiveBody } from '../../../shared/live-body/define-live-body';

export const pageBody = defineLiveBody({
  type: 'App\\Document\\Page',
  copies: 'page_cached_copies',
  channelOf: pageChannelName,
  event: 'page.updated',
});
