import type { Site } from '../../../kit/site';
import type { StoredAsset } from '../../asset/rows';

/** The assets that a request for pictures or for a fill has made. The id is made of the person and the `client_key`. */
export interface MadeMediaRow {
  id: string;
  assetIds: string[];
}

/** A request that comes again gets the assets of the first, also while these are being made. */
export type MakeMediaOnce = (
  personId: string,
  clientKey: string,
  make: () => Promise<StoredAsset[]>,
) => Promise<StoredAsset[]>;

export function createMakeMediaOnce({ tables }: Site): MakeMediaOnce {
  const running = new Map<string, Promise<StoredAsset[]>>();

  return (personId, clientKey, make) => {
    const id = `${personId}:${clientKey}`;
    const made = tables.madeMedia.get(id);
    if (made) return Promise.resolve(made.assetIds.flatMap((assetId) => tables.assets.get(assetId) ?? []));

    const run = async () => {
      const assets = await make();
      tables.madeMedia.put({ id, assetIds: assets.map((asset) => asset.id) });
      return assets;
    };
    const making = running.get(id) ?? run().finally(() => running.delete(id));
    running.set(id, making);
    return making;
  };
}
