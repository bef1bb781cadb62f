/*
 * Plants two sample designs through the same addDesign and addVersion that the routes use, so
 * their versions and pictures are linked in the same way. The helpers layer, line and ray build
 * the stored layers that make up a canvas. The first design has one version; the second gets
 * another by drawing the same poster with other words. The assets have to be planted before,
 * because the picture layers take their addresses from them.
 */
import type { StoredLayer } from '@velmora/core/media-editor/image-editor/layer';
import type { Seed } from '../../../kit/feature';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';
import { addDesign, addVersion } from './design-kind';

/**
 * Defaults that layer spreads before the given fields, so a field wins: the picture 'dunes' has a
 * rotation of -4 and not 0.
 */
const SHOWN = { rotation: 0, scale: 1, isVisible: true, opacity: 1, isLocked: false };

/** A stored layer as the editor writes it. */
const layer = (id: string, type: string, fields: Record<string, unknown>): StoredLayer => ({
  id,
  type,
  ...SHOWN,
  ...fields,
});

/**
 * The points are a flat list in which x and y alternate, so [62, 436, 180, 444] means two points.
 */
const line = (colour: string, width: number, points: number[], isEraser = false) => ({
  points,
  width,
  colour,
  isEraser,
});

/** A line through the middle of the sun. What lies on the sun itself is rubbed out, so that the photo shows there. */
function ray({ x, y }: { x: number; y: number }, degrees: number) {
  // Half the line, as a step from the centre. At 15 degrees it is about 88.9 across and 23.8 down,
  // so around (524, 140) the line runs from (435.1, 116.2) to (612.9, 163.8).
  const [across, down] = [Math.cos, Math.sin].map((way) => 92 * way((degrees * Math.PI) / 180)) as [
    number,
    number,
  ];
  // Each line sticks out on both sides, so six angles give twelve rays. The eraser is 134 wide and
  // covers about 67 from the centre, which leaves the outer 25 of the 92.
  return line('#fffcf0', 7, [x - across, y - down, x + across, y + down]);
}

/** Two designs with a picture, a text and a drawing each: one over a photo of 資源, one in a project with two versions. */
export const designsSeed: Seed = {
  needs: ['assets'],
  plant(site) {
    const { tables, files, ago } = site;
    // The assertion relies on `needs`: without the seeded assets there would be no row to read.
    const addressOf = (assetId: string) => files.urlOf(tables.assets.get(assetId)!.fileId);

    addDesign(site, 'lin', {
      id: 'design-mountains',
      name: '山上的早晨',
      createdAt: ago(60 * 26),
      data: {
        canvas: { width: 720, height: 540 },
        layers: [
          layer('photo', 'IMAGE', { src: addressOf('asset-dawn'), x: 0, y: 0, width: 720, height: 540 }),
          layer('sun', 'DRAWING', {
            x: 0,
            y: 0,
            lines: [
              ...[15, 45, 75, 105, 135, 165].map((angle) => ray({ x: 524, y: 140 }, angle)),
              line('#000000', 134, [524, 140, 524.5, 140], true),
            ],
          }),
          layer('title', 'TEXT', {
            x: 48,
            y: 410,
            textAlign: 'left',
            content:
              '<p><span style="font-size: 56px; color: #ffffff;">山上的早晨</span></p><p><span style="font-size: 24px; color: #ffffff;">十月，清晨五點半集合</span></p>',
          }),
        ],
      },
    });

    // A function, so that the two versions differ in their title only.
    const poster = (words: string) => ({
      canvas: { width: 500, height: 500 },
      layers: [
        layer('dunes', 'IMAGE', {
          src: addressOf('asset-dusk'),
          x: 60,
          y: 40,
          width: 380,
          height: 285,
          rotation: -4,
          borderWidth: 10,
          borderStyle: 'solid',
          borderColor: '#ffffff',
        }),
        layer('words', 'TEXT', {
          x: 60,
          y: 370,
          textAlign: 'center',
          content: `<p><span style="font-size: 40px; color: #5c3458;">${words}</span></p>`,
        }),
        layer('underline', 'DRAWING', {
          x: 0,
          y: 0,
          lines: [line('#d9765a', 8, [62, 436, 180, 444, 300, 434])],
        }),
      ],
    });
    const id = 'design-market';
    addDesign(site, 'lin', {
      id,
      name: '海邊市集',
      projectId: SEEDED_PROJECTS.atrium,
      createdAt: ago(60 * 5),
      data: poster('海邊市集'),
    });
    // Later than the creation above, and it also becomes the design's updatedAt. As the newest
    // version it is the one at which the design opens.
    addVersion(site, 'lin', id, poster('海邊市集，本週六'), ago(60 * 4));
  },
};
