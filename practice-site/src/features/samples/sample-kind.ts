/*
 * Defines what a sample is by plugging its table into the shared permission, history, sharing and
 * template builders. The history and the Share Page both take `sampleRights`, so one Grant List
 * decides about all of them. Text is written through one helper, whether it comes from a route, a
 * restore or the seed.
 */
import type { Site } from '../../kit/site';
import { defineHistory } from '../../shared/history/define-history';
import { definePermissions } from '../../shared/permission/define-permissions';
import { keptIn } from '../../shared/permission/kept-in';
import type { Belonging } from '../../shared/permission/grantees';
import { DELETE, EDIT, VIEW } from '../../shared/permission/permission-kind';
import { defineSharing } from '../../shared/sharing/define-sharing';
import { escapeHtml } from '../../shared/site-page';
import { defineTemplates } from '../../shared/template/define-templates';
import { SAMPLES_PATH as path } from './sample-endpoints';

export interface SampleRow extends Belonging {
  id: string;
  name: string;
  text: string;
  /**
   * Null until a Custom Link is set.
   */
  slug: string | null;
  isPublic: boolean;
  updatedAt: string;
}

const name = 'sample';

/**
 * Stamps the time together with the text, so a restore also counts as an update.
 */
export const writeText = (site: Site, id: string, text: string) =>
  void site.tables.samples.patch(id, { text, updatedAt: site.time() });

export const sampleRights = definePermissions({
  name,
  path,
  rights: [EDIT, DELETE, VIEW],
  move: 'replace',
  starting: { members: ['view'], executors: ['view'] },
  ...keptIn('samples'),
});

export const sampleHistory = defineHistory({
  name,
  path,
  rights: sampleRights,
  // Only the text is kept in a record, so a restore leaves the name, the owner and the grants as
  // they are.
  content: ({ tables }, id) => ({ text: tables.samples.get(id)!.text }),
  restore: (site, id, { text }) => writeText(site, id, text),
});

export const sampleSharing = defineSharing({
  path,
  pagePath: '/sample-share',
  rights: sampleRights,
  all: ({ tables }) => tables.samples.all(),
  write: ({ tables }, id, change) => tables.samples.patch(id, change),
  page({ tables }, id) {
    const row = tables.samples.get(id)!;
    // The text goes into markup here, so `<b>` in a sample has to show as typed characters.
    return { title: row.name, html: `<p>${escapeHtml(row.text)}</p>` };
  },
});

export const sampleTemplates = defineTemplates({
  name,
  syncs: true,
  find({ tables }, id) {
    const row = tables.samples.get(id);
    // A missing row gives undefined instead of an error. The one text serves as both the card's
    // description and the content that an adopter receives.
    return row && { ...row, description: row.text, content: row.text };
  },
});
