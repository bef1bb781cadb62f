/*
 * Draws people's pictures at an open address, plants the seeded people and guards each person's
 * live channel, which admits only the person whose id is in its name. The picture route finds a
 * person by picture name and hands their name to portrait.
 */
import { defineFeature } from '../../kit/feature';
import { channelOfPerson } from '../../kit/live-channel';
import { found } from '../../kit/refusal';
import { openRoute } from '../../kit/serve';
import { escapeHtml } from '../../shared/site-page';
import { peopleSeed } from './seed';

export default defineFeature({
  routes: [
    openRoute('GET', '/media/:name', ({ params }, { tables }) => {
      // found ends the request when nobody has this picture, so name is read from a real row.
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

/** Draws a picture of a person: the last character of the name, on a colour that follows from the name. */
function portrait(name: string): string {
  // Adds up the code points, so 'lin' gives 108 + 105 + 110 = 323; the remainder keeps the hue
  // below 360.
  const hue = [...name].reduce((sum, character) => sum + character.codePointAt(0)!, 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="oklch(.6 .09 ${hue})"/><text x="48" y="63" text-anchor="middle" font-family="sans-serif" font-size="44" fill="#fff">${escapeHtml(name.slice(-1))}</text></svg>`;
}
