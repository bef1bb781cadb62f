import type { Site } from '../../kit/site';

const DAY_MS = 86_400_000;

/** Removes temporary assets after seven days, and the records of uploads after one. Runs at the start and every day. */
export function sweep(site: Site): void {
  const { tables, files, services } = site;
  const isOlder = (days: number, row: { createdAt: string }) =>
    site.now() - Date.parse(row.createdAt) > days * DAY_MS;

  for (const asset of tables.assets.where({ isPermanent: false })) {
    if (isOlder(7, asset)) services.assets.remove(asset.id);
  }
  for (const upload of tables.assetUploads.all().filter((each) => isOlder(1, each))) {
    if (upload.fileId !== null) files.remove(upload.fileId);
    tables.assetUploads.remove(upload.id);
  }
  site.after(DAY_MS, () => sweep(site));
}
