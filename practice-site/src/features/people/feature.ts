import { defineFeature } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { found } from '../../kit/refusal';
import { openRoute } from '../../kit/serve';
import { portrait } from './portrait';
import { peopleSeed } from './seed';

export default defineFeature({
  routes: [
    openRoute('GET', '/media/:name', ({ params }, { tables }) => {
      const { name } = found(tables.people.find({ picture: params.name }));
      return new Response(portrait(name), {
        headers: { 'content-type': 'image/svg+xml', 'cache-control': 'no-cache' },
      });
    }),
  ],
  seeds: { people: peopleSeed },
  channels: [
    { name: channelOfPerson(':personId'), admits: (person, { personId }) => person.id === personId },
  ],
});
