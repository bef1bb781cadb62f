/*
 * Takes in a file in three steps: the start creates a row and hands out an address, the PUT stores
 * the bytes, and the finish checks them and makes the asset. The row in `assetUploads` carries the
 * state between them. Its `fileId` is null until the bytes arrive, and null again once `assetId`
 * is set.
 */
import { escapeHtml } from '@velmora/core/text/html-escape';
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { mostBytesFor, tooLargeWordsFor } from '@velmora/core/media-editor/asset/asset-upload-limits';
import { SVG_TYPE, svgFileNameOf } from '@velmora/core/media-editor/media-file-kinds';
import { found, invalid, refusal } from '../../kit/refusal';
import { openRoute, serve } from '../../kit/serve';
import { kindOfType, sniffedType } from './media-types';
import type { StartedUpload } from './rows';

const UPLOAD_PATH = '/storage/uploads';
const PLAIN_BYTES = 'application/octet-stream';
/**
 * An upload declared as an image may have these types. It is stored as an SVG sheet instead of its
 * own bytes.
 */
const SVG_SOURCE_TYPES: (string | null)[] = ['application/pdf', 'application/postscript'];

export const uploadRoutes = [
  serve(assetEndpoints.startUpload, ({ person, body }, site) => {
    const { name, size, kind } = body;
    if (name.trim() === '') return invalid({ name: ['檔案必須有名稱。'] });
    if (size < 1) return invalid({ size: ['不能上傳空的檔案。'] });
    // The limit is checked against the declared size only. That is enough because the PUT refuses
    // bytes of any other length.
    if (size > mostBytesFor(kind)) return invalid({ size: [tooLargeWordsFor(kind)] });

    const { id, secret } = site.tables.assetUploads.add({
      ownerId: person.id,
      secret: crypto.randomUUID(),
      name,
      size,
      kind,
      isPermanent: body.is_permanent,
      prompt: body.prompt ?? null,
      fileId: null,
      assetId: null,
      createdAt: site.time(),
    });
    return {
      data: { id, url: `${site.address}${UPLOAD_PATH}/${secret}`, headers: { 'Content-Type': PLAIN_BYTES } },
    };
  }),

  openRoute('PUT', `${UPLOAD_PATH}/:secret`, ({ params, headers, bytes }, { tables, files }) => {
    const upload = tables.assetUploads.find({ secret: params.secret });
    // As with a signed address, the headers and the size must be those that it was made for.
    if (
      !upload ||
      upload.assetId !== null ||
      headers['content-type'] !== PLAIN_BYTES ||
      bytes.length !== upload.size
    ) {
      throw refusal(403, 'The request does not match the upload address.');
    }
    // A repeated PUT passes the id of the file that is already there, so a retry does not leave
    // the row with a second file.
    const file = files.put(bytes, { name: upload.name, type: PLAIN_BYTES, id: upload.fileId ?? undefined });
    tables.assetUploads.patch(upload.id, { fileId: file.id });
  }),

  serve(assetEndpoints.finishUpload, ({ person, params }, site) => {
    const { tables, files, services } = site;
    const upload = found(tables.assetUploads.find({ id: params.id, ownerId: person.id }), '找不到這次上傳。');
    const { ownerId, fileId, assetId, kind, isPermanent, prompt } = upload;
    // This must come before the check of `fileId`, which is null again after a successful finish.
    // A repeated request would otherwise be told that the file had not arrived.
    if (assetId !== null) {
      const made = found(tables.assets.get(assetId), '找不到這個資源。');
      return { data: services.assets.rowFor(ownerId, made) };
    }
    if (fileId === null) return invalid({ file: ['檔案還沒有送達。'] });

    let kept: ReturnType<typeof fileToStore>;
    try {
      kept = fileToStore(upload, files.bytes(fileId)!);
    } catch (refused) {
      // A refused file ends the upload too, so its row and its bytes are removed.
      site.run(() => {
        files.remove(fileId);
        tables.assetUploads.remove(upload.id);
      });
      throw refused;
    }
    // `make` stores the content again under its final name and type, so the raw copy can go
    // afterwards. The declared `kind` is passed along: a PNG uploaded as a file stays a file.
    const asset = services.assets.make({ ownerId, kind, isPermanent, prompt, ...kept });
    files.remove(fileId);
    tables.assetUploads.patch(upload.id, { fileId: null, assetId: asset.id });
    return { data: services.assets.rowFor(ownerId, asset) };
  }),
];

function fileToStore(
  { kind, name }: StartedUpload,
  bytes: Buffer,
): { name: string; content: Buffer | string } {
  // The bytes decide, not the name. Bytes that match no signature give null, which counts as
  // `file`, so they are refused for an image or a video.
  const type = sniffedType(bytes);
  // The program recognises an SVG by the ending of its address, so the stored file gets a name that ends in it.
  if (kind === 'image' && type === SVG_TYPE) return { name: svgFileNameOf(name), content: bytes };
  // A PNG declared as a video fails here, because its kind is `image`, and reaches the refusal
  // below.
  if (kind === 'file' || kind === kindOfType(type)) return { name, content: bytes };
  if (kind === 'image' && SVG_SOURCE_TYPES.includes(type))
    return { name: svgFileNameOf(name), content: sheetNamed(name) };
  throw invalid({ file: [kind === 'image' ? '不支援的圖片格式。' : '不支援的影片格式。'] });
}

/** The real site draws the document's first page. This one cannot, and draws a sheet with its name. */
function sheetNamed(name: string): string {
  // The name is placed inside markup, so it is escaped; a raw `<` in it would break the drawing.
  // The text must begin with `<svg` for `make` to recognise its type.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="595" height="842" viewBox="0 0 595 842">
<rect width="595" height="842" fill="#fff"/>
<text x="297" y="400" text-anchor="middle" font-family="sans-serif" font-size="48" fill="#333">${escapeHtml(name)}</text>
<path d="M120 460h355M120 500h355M120 540h220" stroke="#ccc" stroke-width="14"/>
</svg>`;
}
