/*
 * Serves the themes and keeps their rows, files and access lists in step. Updating and deleting
 * first ask themeRights; creating, updating and copying end by reading the row back from the table
 * for the answer. A theme has its own files: they are stored when sent, copied along with a
 * site-wide theme, and removed once the theme drops them or is deleted.
 */
import { themeEndpoints, type ThemeFields } from '@velmora/core/media-editor/theme/theme-endpoints';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import { MEDIA_OPTIONS } from '../options';
import { storePictures } from '../pictures/sent-pictures';
import { siteWideRowOf, type StoredTheme, type ThemeContent, themeRights, themeRowFor } from './theme-kind';

export const themeRoutes = [
  serve(themeEndpoints.readOptions, () => ({ data: MEDIA_OPTIONS })),

  serve(themeEndpoints.list, ({ person }, site) => ({
    data: [
      ...themesOf(site, person.id).map((theme) => themeRowFor(site, person.id, theme)),
      ...site.tables.siteWideThemes.all().map((theme) => siteWideRowOf(site, theme)),
    ],
  })),

  serve(themeEndpoints.create, ({ person, body }, site) => {
    // All pictures are checked before the first is stored, so one bad picture ends the request
    // without leaving files or a row behind.
    const content = { ...contentOf(body), images: storePictures(site, body.images) };
    return answerOf(site, person.id, addTheme(site, person.id, { ...content, description: '' }).id);
  }),

  serve(themeEndpoints.update, ({ person, params: { id }, body }, site) => {
    // This must come first, since the lines below take for granted that the theme exists and that
    // the person may edit it.
    themeRights.require(site, person.id, id, 'edit');
    const held = site.tables.imageThemes.get(id)!;
    // Only ids that the theme already holds are kept, so a request cannot attach a file from
    // elsewhere. If it holds a and b, and the request keeps b and x and sends one picture, it ends
    // with b and the new file, and a is removed.
    const kept = body.keep_media_ids.filter((fileId) => held.images.includes(fileId));
    writeContent(site, id, {
      ...contentOf({ ...held, ...body }),
      images: [...kept, ...storePictures(site, body.images ?? [])],
    });
    return answerOf(site, person.id, id);
  }),

  serve(themeEndpoints.saveOrder, ({ person, body }, { tables }) => {
    const before = tables.themeOrders.get(person.id)?.order ?? [];
    // Themes that the request does not name keep their order behind the others: a, b, c with a
    // request of c, a becomes c, a, b.
    const others = before.filter((id) => !body.order.includes(id));
    tables.themeOrders.put({ id: person.id, order: [...body.order, ...others] });
  }),

  serve(themeEndpoints.delete, ({ person, params: { id } }, site) => {
    themeRights.require(site, person.id, id, 'own');
    // The ids of the files are known only from the row, so the files go before it.
    for (const fileId of site.tables.imageThemes.get(id)!.images) site.files.remove(fileId);
    site.tables.imageThemes.remove(id);
    themeRights.lists.remove(site, id);
  }),

  serve(themeEndpoints.copy, ({ person, params }, site) => {
    const { name, description, prompt, model, aspectRatio, quality, images } = found(
      site.tables.siteWideThemes.get(params.id),
    );
    // Each file is copied, because deleting or changing the new theme removes its files, which
    // would otherwise be those of the site-wide theme.
    const copies = images.map((fileId) => {
      const { name: fileName, type } = site.files.get(fileId)!;
      return site.files.put(site.files.bytes(fileId)!, { name: fileName, type }).id;
    });
    const copy = { name, description, prompt, model, aspectRatio, quality, images: copies };
    return answerOf(site, person.id, addTheme(site, person.id, copy).id);
  }),
];

const answerOf = (site: Site, personId: string, id: string) => ({
  data: themeRowFor(site, personId, site.tables.imageThemes.get(id)!),
});

/**
 * The row is added inside the callback because it needs the belonging that themeRights.create
 * passes in.
 */
const addTheme = (site: Site, personId: string, content: ThemeContent): StoredTheme =>
  themeRights.create(site, personId, {}, (belonging) =>
    site.tables.imageThemes.add({ ...content, ...belonging, createdAt: site.time() }),
  );

function writeContent(site: Site, id: string, content: Omit<ThemeContent, 'description'>): void {
  const { images } = site.tables.imageThemes.get(id)!;
  // This compares with the old row, so it must run before the patch, which overwrites the old ids.
  // The description is not part of the content and stays as it was.
  for (const fileId of images) if (!content.images.includes(fileId)) site.files.remove(fileId);
  site.tables.imageThemes.patch(id, content);
}

const contentOf = ({ name, prompt, model, aspect_ratio, quality }: ThemeFields) => ({
  name,
  prompt,
  model,
  aspectRatio: aspect_ratio,
  quality,
});

/**
 * Returns the themes in the order into which the person has dragged them. Themes that were never dragged come first,
 * the newest on top.
 */
function themesOf(site: Site, personId: string): StoredTheme[] {
  // A theme that is not in the order has index -1. With an order of a, b, a new theme c gives c,
  // a, b. Two new themes tie at -1, and then the later createdAt wins.
  const order = site.tables.themeOrders.get(personId)?.order ?? [];
  return site.tables.imageThemes
    .all()
    .filter(({ id }) => themeRights.may(site, personId, id, 'view'))
    .toSorted(
      (one, other) =>
        order.indexOf(one.id) - order.indexOf(other.id) || other.createdAt.localeCompare(one.createdAt),
    );
}
