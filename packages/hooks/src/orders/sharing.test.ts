import { savePagePublic, savePageSlug } from '@velmora/core/document/page-requests';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the type of its service.
import type {} from '../../../../practice-site/src/features/document/feature';
import { createCustomLinkStore } from '../sharing/custom-link-store';
import { createPublicBoxStore } from '../sharing/public-box-store';

// The rows of the site reach the device late, each at the step `sync`.
test('公開分享 and the custom link of a document are what was chosen last', async () => {
  const found = await findBrokenOrder({
    failedOnce: ['a, pause, lose, none, sync'],
    upTo: 3,
    random: 150,
    fates: ['answer', 'lose', 'refuse'],
    async open({ site, http, timers }) {
      const pages = site.tables.document_pages;
      const id = site.services.pages.make({ personId: 'lin', title: '估價' });
      let row = { ...pages.get(id)! };
      const late: (typeof row)[] = [];
      const stop = pages.onChange(({ id: changedId, row: changed }) => {
        if (changedId === id && changed) late.push({ ...changed });
      });
      const link = createCustomLinkStore(
        null,
        (text) => savePageSlug(http, id, text),
        () => {},
        timers,
      );
      const box = createPublicBoxStore(
        false,
        (next) => savePagePublic(http, id, next),
        () => true,
      );
      const name = id.slice(0, 8);
      const last = { slug: '', isPublic: false };
      const shown = () => ({ slug: link.store.getState().draft, isPublic: box.store.getState().value });
      const type = (text: string) => () => {
        if (shown().slug === text) return false;
        link.type((last.slug = text));
      };
      const sync = () => {
        if (late.length === 0) return false;
        const before = row;
        row = late.shift()!;
        if (row.slug !== before.slug) link.follow(row.slug ?? null);
        if (row.public_at !== before.public_at) box.follow(Boolean(row.public_at));
      };
      return {
        steps: {
          a: type(`${name}-a`),
          b: type(`${name}-b`),
          none: type(''),
          public() {
            const { value, saving } = box.store.getState();
            if (saving) return false;
            last.isPublic = !value;
            void box.toggle(!value);
          },
          sync,
        },
        fault() {
          while (late.length > 0) sync();
          stop();
          const now = pages.get(id)!;
          const all = [last, { slug: now.slug ?? '', isPublic: Boolean(now.public_at) }, shown()];
          const isSaid = link.store.getState().error || box.store.getState().error;
          return new Set(all.map((each) => JSON.stringify(each))).size === 1 || isSaid ? null : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
