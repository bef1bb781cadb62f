/*
 * Connects the bodies of rows to their cached copies, live channel and update event.
 */
import { ROW_CHANNEL_EVENTS, rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { defineLiveBody } from '../../shared/live-body/define-live-body';

export const rowBody = defineLiveBody({
  type: 'App\\CustomData\\Row',
  copies: 'rowCachedCopies',
  channelOf: rowChannelName,
  event: ROW_CHANNEL_EVENTS.updated,
});
