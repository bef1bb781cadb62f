/*
 * Registers the assets, uploads and favourites with the site: routes, example data, the `assets`
 * service and the row types of four tables. The merged declarations give `site.tables` and
 * `site.services` their types for these entries.
 */
import { defineFeature } from '../../kit/feature';
import { assetRoutes } from './asset-routes';
import { type Assets, createAssets } from './assets';
import { favoriteRights } from './favorite-rights';
import { favoriteRoutes } from './favorite-routes';
import { mediaFileRoute } from './media-file-route';
import type { AssetBinding, StartedUpload, StoredAsset, StoredFavorite } from './rows';
import { assetsSeed } from './seed';
import { sweep } from './sweep';
import { uploadRoutes } from './upload-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    assets: StoredAsset;
    assetFavorites: StoredFavorite;
    assetBindings: AssetBinding;
    assetUploads: StartedUpload;
  }
  interface SiteServices {
    assets: Assets;
  }
}

export default defineFeature({
  routes: [...assetRoutes, ...uploadRoutes, ...favoriteRoutes, ...favoriteRights.routes, mediaFileRoute],
  seeds: { assets: assetsSeed },
  services: { assets: createAssets },
  start(site) {
    // `sweep` removes assets through `site.services.assets`, so that service must exist by now. It
    // schedules its own next run, so one call is enough.
    sweep(site);
    site.services.projectThings.offer(favoriteRights.thingsOfProjects('蒐藏庫'));
  },
});
