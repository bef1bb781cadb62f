/*
 * Makes the files that seeded messages carry, and describes them as message attachments. A drawing
 * is only the inside of an SVG, laid out on a canvas of 640 by 420, and `storeDrawing` puts the
 * outer element around it. The file is stored first, since the attachment takes its id, type, size
 * and URL from the stored file.
 */
import type { MessageAttachment } from '@velmora/core/conversation/message';
import type { Site } from '../../../kit/site';

/** The seed's pictures are drawings, so that the repository needs no photographs. */
export const DRAWINGS = {
  courtyard: `<rect width="640" height="420" fill="#dcebf2"/><rect y="290" width="640" height="130" fill="#cdb99a"/>
    <rect x="30" y="90" width="210" height="200" fill="#b9694e"/><path d="M65 130h55v70H65zm85 0h55v70h-55z" fill="#f4ead8"/>
    <rect x="440" y="170" width="22" height="150" fill="#6d4c35"/><circle cx="451" cy="140" r="92" fill="#5d9468"/>
    <path d="M240 325h160v14H240zm12 14h10v32h-10zm126 0h10v32h-10z" fill="#7c563a"/>`,
  floorPlan: `<rect width="640" height="420" fill="#f7f4ec"/><g fill="none" stroke="#37474f" stroke-width="5">
    <path d="M50 40h540v340H50zM230 40v130H50M430 380V260h160"/></g><circle cx="440" cy="135" r="56" fill="#9cc5a1"/>
    <path d="M90 230h290v110H90z" fill="#d8b98a"/><path d="M90 258h290M90 285h290M90 312h290" stroke="#f7f4ec" stroke-width="3"/>`,
  bookshelf: `<rect width="640" height="420" fill="#f1e6d3"/><path d="M50 190h540v16H50zm0 170h540v16H50z" fill="#80583c"/>
    <path d="M80 70h44v120H80zm250 20h52v100h-52zM150 250h40v110h-40z" fill="#2f6f73"/>
    <path d="M130 90h36v100h-36zm258-30h40v130h-40zM400 240h56v120h-56z" fill="#c8643c"/>
    <path d="M172 55h54v135h-54zM90 235h54v125H90zm372 25h42v100h-42z" fill="#e0b04f"/>`,
  sunset: `<rect width="640" height="420" fill="#f6c9a0"/><circle cx="320" cy="230" r="95" fill="#e8744f"/>
    <rect y="250" width="640" height="170" fill="#3f7f93"/>`,
};

/**
 * Apart from `seedPicture`, because a customer's profile picture needs the stored file and no
 * attachment.
 */
export function storeDrawing(site: Site, name: string, drawing: string) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="420" viewBox="0 0 640 420">${drawing}</svg>`;
  return site.files.put(svg, { name, type: 'image/svg+xml' });
}

export function seedPicture(site: Site, name: string, drawing: string): MessageAttachment {
  const { id, type, size } = storeDrawing(site, name, drawing);
  // The same URL serves as thumbnail, as no smaller picture is made.
  const url = site.files.urlOf(id);
  return { id, name, url, thumb_url: url, mime_type: type, size };
}

/**
 * Each string is one row, with the header first. Cells are not quoted, so a comma within one would
 * split it: an amount is written 186000, not 186,000.
 */
export function seedTable(site: Site, name: string, lines: string[]): MessageAttachment {
  const { id, type, size } = site.files.put(lines.join('\n'), { name, type: 'text/csv' });
  return { id, name, url: site.files.urlOf(id), mime_type: type, size };
}
