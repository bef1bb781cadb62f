import { makeImagesEndpoint } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { listUsableCredentials } from '@velmora/core/media-editor/make-time-key';
import { defineFeature } from '../../kit/feature';
import { serve } from '../../kit/serve';
import { assistantRoutes } from './assistant-routes';
import { usableCredentialsOf } from './credentials';
import { createImageMakes, type ImageMakeRow, type ImageMakes } from './pictures/image-makes';
import { mediaEditorSeed } from './seed';
import { type SiteWideTheme, type StoredTheme, type ThemeOrder, themeRights } from './themes/theme-kind';
import { themeRoutes } from './themes/theme-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    imageThemes: StoredTheme;
    siteWideThemes: SiteWideTheme;
    themeOrders: ThemeOrder;
    imageMakes: ImageMakeRow;
  }
  interface SiteSeeds {
    mediaEditor: true;
  }
  interface SiteServices {
    imageMakes: ImageMakes;
  }
}

/** No model is called: pictures are drawn from the words of their prompt, and the assistant keeps to a script. */
export default defineFeature({
  routes: [
    ...themeRoutes,
    ...themeRights.routes,
    ...assistantRoutes,
    serve(makeImagesEndpoint, async ({ person, body }, { services, files }) => ({
      data: (await services.imageMakes.make(person, body)).map(({ id, fileId, isPermanent }) => ({
        id,
        url: files.urlOf(fileId),
        is_permanent: isPermanent,
      })),
    })),
    serve(listUsableCredentials, ({ person }, site) => ({ data: usableCredentialsOf(site, person.id) })),
  ],
  seeds: { mediaEditor: mediaEditorSeed },
  services: { imageMakes: createImageMakes },
  start: ({ services }) =>
    services.projectThings.offer(
      themeRights.thingsOfProjects('圖像主題', ({ tables: { imageThemes } }, projectId) =>
        imageThemes.where({ projectId }).map(({ id }) => id),
      ),
    ),
});
