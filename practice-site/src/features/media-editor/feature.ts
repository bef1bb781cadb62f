/*
 * Assembles the media editor as one feature of the site from its routes, its seeds and its links
 * to other services. Themes, designs and the assistant bring their own lists of routes, while
 * pictures, clips and credentials are served by short handlers here that shape the reply. On
 * start, the feature tells the asset service who may read the pictures of a design, and offers
 * themes and designs to the service for things in projects.
 */
import { makeImagesEndpoint } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { usableCredentialsEndpoint } from '@velmora/core/media-editor/usable-credentials';
import { clipEndpoints } from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import { defineFeature } from '../../kit/feature';
import { serve } from '../../kit/serve';
import { assistantRoutes } from './assistant-routes';
import { type ClipJob, clipStateFor, startClipJob } from './clips/clip-jobs';
import { usableCredentialsOf } from './credentials';
import { type StoredDesign, type StoredDesignVersion, designRights } from './designs/design-kind';
import { DESIGN_PLACE_KIND } from './designs/design-pictures';
import { designRoutes } from './designs/design-routes';
import { designsSeed } from './designs/seeded-designs';
import { makeImages } from './pictures/make-images';
import { smartFillRoute } from './pictures/smart-fill-route';
import { mediaEditorSeed } from './seed';
import { type SiteWideTheme, type StoredTheme, type ThemeOrder, themeRights } from './themes/theme-kind';
import { themeRoutes } from './themes/theme-routes';

/**
 * Merges these tables into the SiteRows of the kit, which gives their rows a type throughout the
 * site. It has no effect at run time, so a new table of this feature needs its entry here.
 */
declare module '../../kit/feature' {
  interface SiteRows {
    imageThemes: StoredTheme;
    siteWideThemes: SiteWideTheme;
    themeOrders: ThemeOrder;
    clipJobs: ClipJob;
    designs: StoredDesign;
    designVersions: StoredDesignVersion;
  }
}

/** No model is called: pictures are drawn from the words of their prompt, and the assistant keeps to a script. */
export default defineFeature({
  routes: [
    ...themeRoutes,
    ...themeRights.routes,
    ...designRoutes,
    ...designRights.routes,
    ...assistantRoutes,
    serve(makeImagesEndpoint, async ({ person, body }, site) => {
      // The reply carries an address in place of the file id, made when the request is answered.
      const assets = await makeImages(site, person, body);
      return {
        data: assets.map(({ id, fileId, isPermanent }) => ({
          id,
          url: site.files.urlOf(fileId),
          is_permanent: isPermanent,
        })),
      };
    }),
    smartFillRoute,
    serve(clipEndpoints.start, ({ person, body }, site) => ({ task_id: startClipJob(site, person, body) })),
    serve(clipEndpoints.read, ({ person, params }, site) => clipStateFor(site, person.id, params.id)),
    serve(usableCredentialsEndpoint, ({ person }, site) => ({ data: usableCredentialsOf(site, person.id) })),
  ],
  seeds: { mediaEditor: mediaEditorSeed, designs: designsSeed },
  start(site) {
    const { services } = site;
    // The other half of bindPictures, which attaches assets under this kind with the design's id.
    // The id received here is therefore that of a design and not of an asset, and whoever may view
    // the design may read its pictures. The rights are looked up at each call, so a change to them
    // needs no new attachment.
    services.assets.setReaders(DESIGN_PLACE_KIND, (personId, id) =>
      designRights.may(site, personId, id, 'view'),
    );
    // The two labels mean "image themes" and "designs".
    services.projectThings.offer(
      themeRights.thingsOfProjects('圖像主題'),
      designRights.thingsOfProjects('設計'),
    );
  },
});
