import { REMAP_SETTING } from '@velmora/core/document/duplicate-remap';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { invalid } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { pageHistory } from '../page-history';
import { pageRights, requireEditable, requireWritable } from '../page-rights';
import { editPage, pageOf, settingsOf, settingsWith } from '../page-row';
import { appendUpdate, cachedCopyOf, logOf, storeCachedCopy } from './stored-body';
import { isUpdate } from './yjs-body';

/** How long a window that won a claim has to land the body and save it. */
const CLAIM_SECONDS = 10;

export const bodyRoutes = [
  serve(pageEndpoints.readUpdates, ({ person, params: { id } }, site) => {
    pageRights.require(site, person.id, id, 'view');
    const { content, isWrittenOutside } = cachedCopyOf(site, id);
    const remap = settingsOf(pageOf(site, id))[REMAP_SETTING] ?? null;
    return { data: logOf(site, id), content, remap, bodyWrittenOutside: isWrittenOutside };
  }),

  serve(pageEndpoints.sendUpdate, ({ person, params: { id }, body: { payload }, socketId }, site) => {
    requireWritable(site, person.id, id);
    if (!isUpdate(payload)) throw invalid({ payload: ['無法讀取這項變更。'] });
    appendUpdate(site, id, payload, socketId);
  }),

  serve(pageEndpoints.saveContent, ({ person, params: { id }, body }, site) => {
    requireWritable(site, person.id, id);
    pageHistory.track(site, id, { personId: person.id }, () => storeCachedCopy(site, id, body.content));
    editPage(site, id);
  }),

  serve(pageEndpoints.claimSeed, ({ person, params: { id } }, site) => {
    requireWritable(site, person.id, id);
    if (!cachedCopyOf(site, id).isWrittenOutside) return { claimed: false, marked: false, retry_after: null };
    const leftMs = (site.tables.pageSeedClaims.get(id)?.lapsesAt ?? 0) - site.now();
    if (leftMs > 0) return { claimed: false, marked: true, retry_after: Math.ceil(leftMs / 1000) };
    site.tables.pageSeedClaims.put({ id, lapsesAt: site.now() + CLAIM_SECONDS * 1000 });
    return { claimed: true, marked: true, retry_after: null };
  }),

  serve(pageEndpoints.consumeRemap, ({ person, params: { id } }, site) => {
    const page = requireEditable(site, person.id, id);
    site.tables.document_pages.patch(id, { settings: settingsWith(page, { [REMAP_SETTING]: undefined }) });
  }),
];
