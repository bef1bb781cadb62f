import { defineLiveBody } from '../../shared/live-body/define-live-body';

export const channelOfRow = (rowId: string) => `custom-data.row.${rowId}`;

export const rowBody = defineLiveBody({
  type: 'App\\CustomData\\Row',
  copies: 'rowCachedCopies',
  channelOf: channelOfRow,
  event: 'row.updated',
});
