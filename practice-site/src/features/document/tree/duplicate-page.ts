import type { BodyDoc } from '@velmora/core/document/body-doc';
import { duplicateRemapOf, type DuplicateRemap } from '@velmora/core/document/duplicate-remap';
import { shownPageTitle } from '@velmora/core/document/page-title';
import type { Site } from '../../../kit/site';
import { copyOfStoredFile } from '../../../shared/live-body/body-files';
import { isProjectMember } from '../../../shared/projects';
import { pageBody } from '../body/stored-body';
import { pageRights, withoutMember } from '../page-rights';
import { belongingOf, isLive, pageOf, REMAP_KEY, settingsOf, settingsWith, type PageRow } from '../page-row';
import { addPage } from './add-page';
import { putAmongSiblings, siblingsOf } from './move-page';
import { updateInheritedColumns, subtreeOf } from './subtree';

/** Copies a page with its subtree, and returns the id of the copy. */
export function duplicatePage(site: Site, personId: string, id: string): string {
  const original = pageOf(site, id);
  const home = homeOfCopy(site, personId, original);
  const copies: Record<string, string> = {};

  for (const page of subtreeOf(site, id)) {
    const parentId = copies[page.parent_id ?? ''];
    const comesAlong = parentId && (isLive(page) || !isLive(original));
    if (page.id === id) {
      copies[id] = addPage(site, { personId, ...home, title: `${shownPageTitle(page.title)}（副本）` }).id;
    } else if (comesAlong && pageRights.may(site, personId, page.id, 'view')) {
      const { title, position } = page;
      copies[page.id] = addPage(site, { personId, parentId, title: title ?? '', position: position ?? 0 }).id;
    }
  }
  for (const [from, to] of Object.entries(copies)) {
    copyOwnList(site, pageOf(site, from), pageOf(site, to));
    copyBody(site, pageOf(site, from), to, copies);
  }

  const copyId = copies[id]!;
  updateInheritedColumns(site, copyId);
  const at = siblingsOf(site, personId, pageOf(site, copyId)).findIndex((page) => page.id === id);
  if (at >= 0) putAmongSiblings(site, personId, copyId, at + 1);
  return copyId;
}

/**
 * Returns where to create the copy: beside the original if the person may create a page there, and otherwise in their
 * 私人.
 */
function homeOfCopy(
  site: Site,
  personId: string,
  { id, parent_id: parentId, project_id: projectId }: PageRow,
) {
  if (parentId)
    return isLive(pageOf(site, parentId)) && pageRights.may(site, personId, parentId, 'edit')
      ? { parentId }
      : {};
  const staysInProject =
    projectId &&
    isProjectMember(site.tables, personId, projectId) &&
    pageRights.may(site, personId, id, 'edit');
  return staysInProject ? { projectId } : {};
}

/** A page that only a few may read must not reach everybody through its copy. */
function copyOwnList(site: Site, page: PageRow, copy: PageRow): void {
  const { ownerId, projectId } = belongingOf(copy);
  if (page.inherits || projectId !== belongingOf(page).projectId) return;
  if (projectId === null && ownerId !== page.owner_id) return;
  pageRights.lists.set(site, copy.id, withoutMember(pageRights.lists.get(site, page.id), ownerId));
  site.tables.document_pages.patch(copy.id, { inherits: 0 });
}

/**
 * The log is copied unchanged, although it names the pages and files of the original. The first window in which the
 * copy can be edited replaces them, with the help of the stored `REMAP_KEY`.
 */
function copyBody(site: Site, page: PageRow, copyId: string, pages: Record<string, string>): void {
  const cached = pageBody.copy(site, page.id);
  const media: Record<string, string> = {};
  const repointed = (body: BodyDoc) =>
    JSON.parse(JSON.stringify(body), (key, value: unknown) => {
      if (typeof value !== 'string') return value;
      if (key === 'pageId') return pages[value] ?? value;
      if (key !== 'src' && key !== 'href') return value;
      const address = media[value] ?? copyOfStoredFile(site, value);
      return address ? (media[value] = address) : value;
    }) as BodyDoc;

  for (const payload of pageBody.log(site, page.id)) pageBody.append(site, copyId, payload);
  // Only copies files: the log may name some that are not in the Cached Copy yet.
  repointed(pageBody.read(site, page.id));
  if (cached.content) pageBody.storeCopy(site, copyId, repointed(cached.content), cached.writtenAt !== null);

  // The page may itself be a copy that nobody has opened yet. Its log then still names the pages and files of its own
  // original, so these have to be replaced too.
  const earlier = duplicateRemapOf(settingsOf(page)[REMAP_KEY]);
  const remap: DuplicateRemap = {
    pages: chained(earlier?.pages, pages),
    media: chained(earlier?.media, media),
  };
  const settings = settingsWith(page, { locked: undefined, [REMAP_KEY]: remap });
  site.tables.document_pages.patch(copyId, { settings });
}

/** Combines two replacements: what `first` put in place of something may itself be replaced by `second`. */
const chained = (first: Record<string, string> = {}, second: Record<string, string>) => ({
  ...second,
  ...Object.fromEntries(Object.entries(first).map(([from, to]) => [from, second[to] ?? to])),
});
