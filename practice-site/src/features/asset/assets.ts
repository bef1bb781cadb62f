import type { MessageAttachment } from '@velmora/core/conversation/message';
import type { AssetKind, AssetRow } from '@velmora/core/media-editor/asset/asset';
import { invalid } from '../../kit/refusal';
import type { Site } from '../../kit/site';
import { assetAccess, assetRowOf } from './access';
import { fileTypeOf, kindOfType, sniffedType } from './media-types';
import type { AssetPlace, StoredAsset } from './rows';

export interface NewAsset extends Partial<Omit<StoredAsset, 'fileId' | 'kind' | 'ownerId'>> {
  ownerId: string | null;
  name: string;
  content: Uint8Array | string;
  /** If it is not given, the content decides. */
  kind?: AssetKind;
}

/** What other features do with assets: `site.services.assets`. */
export interface Assets {
  /** Stores a new asset, such as an upload or the output of a task. */
  make(asset: NewAsset): StoredAsset;
  /** Ends the request with a 422 unless the person may read every one of them. Call it before writing anything. */
  requireUsable(personId: string, assetIds: readonly string[]): void;
  /** Shows the assets in a place, which makes them permanent. Refuses like `requireUsable`. */
  attach(personId: string, assetIds: readonly string[], place: AssetPlace): Attachments;
  /** What a place shows, in the order in which it was attached. The URLs contain the site's present address. */
  attachmentsAt(place: AssetPlace): Attachments;
  /** Call it after the place was deleted. */
  detach(place: AssetPlace): void;
  /** Says who reads the places of one kind. Call it in the feature's `start`. */
  setReaders(placeKind: string, mayRead: (personId: string, placeId: string) => boolean): void;
  /** Whether the asset is in the person's list, or in a place that the person reads. */
  mayRead(personId: string, assetId: string): boolean;
  /** The asset as the site sends it to this person. It checks no rights. */
  rowFor(personId: string, asset: StoredAsset): AssetRow;
  /** Takes it off every list. Its bytes stay for as long as a place shows it. */
  remove(assetId: string): void;
}

/** Attachments in the form in which a message's metadata holds them. */
export interface Attachments {
  pics: MessageAttachment[];
  files: MessageAttachment[];
}

export function createAssets(site: Site): Assets {
  const { tables, files } = site;
  const readers = new Map<string, (personId: string, placeId: string) => boolean>();
  const bindingsAt = ({ kind, id }: AssetPlace) =>
    tables.assetBindings.where({ placeKind: kind, placeId: id });

  function dropIfUnused(assetId: string): void {
    const asset = tables.assets.get(assetId);
    if (!asset?.isUnlisted || tables.assetBindings.find({ assetId })) return;
    files.remove(asset.fileId);
    tables.assets.remove(assetId);
  }

  const assets: Assets = {
    make({ name, content, kind: givenKind, id = crypto.randomUUID(), ...rest }) {
      const sniffed = sniffedType(Buffer.from(content));
      const kind = givenKind ?? kindOfType(sniffed);
      const type = (kind !== 'file' && sniffed) || fileTypeOf(name);
      const time = rest.createdAt ?? site.time();
      return tables.assets.put({
        id,
        kind,
        fileId: files.put(content, { name, type }).id,
        source: 'upload',
        prompt: null,
        themeId: null,
        favoriteId: null,
        isPermanent: true,
        isUnlisted: false,
        createdAt: time,
        updatedAt: time,
        ...rest,
      });
    },

    requireUsable(personId, assetIds) {
      if (!assetIds.every((id) => assets.mayRead(personId, id)))
        throw invalid({ asset_ids: ['找不到附加的資源。'] });
    },

    attach(personId, assetIds, place) {
      assets.requireUsable(personId, assetIds);
      for (const assetId of assetIds) {
        const binding = { assetId, placeKind: place.kind, placeId: place.id };
        if (!tables.assetBindings.find(binding)) tables.assetBindings.add(binding);
        tables.assets.patch(assetId, { isPermanent: true });
      }
      return assets.attachmentsAt(place);
    },

    attachmentsAt(place) {
      const shown: Attachments = { pics: [], files: [] };
      for (const { id, assetId } of bindingsAt(place)) {
        const { fileId, kind } = tables.assets.get(assetId)!;
        const { name, type, size } = files.get(fileId)!;
        const attachment = { id, name, url: files.urlOf(fileId), mime_type: type, size, asset_id: assetId };
        if (kind === 'image') shown.pics.push({ ...attachment, thumb_url: attachment.url });
        else shown.files.push(attachment);
      }
      return shown;
    },

    detach(place) {
      for (const { id, assetId } of bindingsAt(place)) {
        tables.assetBindings.remove(id);
        dropIfUnused(assetId);
      }
    },

    setReaders: (placeKind, mayRead) => void readers.set(placeKind, mayRead),

    mayRead(personId, assetId) {
      const asset = tables.assets.get(assetId);
      if (!asset) return false;
      if (assetAccess(site, personId, asset)) return true;
      return tables.assetBindings
        .where({ assetId })
        .some(({ placeKind, placeId }) => readers.get(placeKind)?.(personId, placeId));
    },

    rowFor: (personId, asset) => assetRowOf(asset, assetAccess(site, personId, asset), site),

    remove(assetId) {
      tables.assets.patch(assetId, { isUnlisted: true, favoriteId: null });
      dropIfUnused(assetId);
    },
  };
  return assets;
}
