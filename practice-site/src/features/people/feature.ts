import { defineFeature } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { peopleSeed } from './seed';

declare module '../../kit/feature' {
  interface SiteSeeds {
    people: true;
  }
}

export default defineFeature({
  seeds: { people: peopleSeed },
  channels: [{ name: channelOfPerson(':personId'), admits: (person, { personId }) => person.id === personId }],
});
