import { defineFeature } from '../../kit/feature';
import { mayOpenPage } from './page-reach-of';
import { documentStreams } from './streams';

export default defineFeature({
  streams: documentStreams,
  channels: [
    {
      name: 'document.page.:pageId',
      isPresence: true,
      admits: (person, { pageId }, { tables }) => mayOpenPage(tables, person.id, pageId),
    },
  ],
});
