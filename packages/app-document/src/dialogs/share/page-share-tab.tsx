/*
 * Connects the sharing tab of a page to the site: its custom link and its 公開 switch. Each has a
 * hook that holds the local value, the saving state and the error, while the saved values come in
 * as props. The link can also be saved from outside through the ref, which lets the surrounding
 * dialog finish a typed link before it closes.
 */
import { ShareTab } from '@velmora/app-shared/sharing/share-tab';
import { savePagePublic, savePageSlug } from '@velmora/core/document/page-requests';
import {
  followedPublicNote,
  mayChangePublic,
  PAGE_SHARE_PREFIX,
  pageSharePath,
} from '@velmora/core/document/page-share-rules';
import { fullSiteAddress } from '@velmora/core/platform/full-site-address';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useCustomLink } from '@velmora/hooks/sharing/use-custom-link';
import { usePublicBox } from '@velmora/hooks/sharing/use-public-box';
import { useEffect, useImperativeHandle, type Ref } from 'react';

export interface PageShareTabHandle {
  /** Saves the typed link. Returns false if the site refuses it, but only once for each text. */
  settle(): Promise<boolean>;
}

export interface PageShareTabProps {
  pageId: string;
  slug: string | null;
  isPublic: boolean;
  /**
   * The link and the 公開 switch depend on separate rights: this one on its own, the switch on
   * `mayManage`.
   */
  maySaveSlug: boolean;
  mayManage: boolean;
  /** The title of the page whose 公開 setting this one uses. */
  shareRootTitle: string | null;
  onLinkChanged: (slug: string | null) => void;
  onPublicChanged: () => void;
  ref?: Ref<PageShareTabHandle>;
}

export function PageShareTab({ pageId, slug, shareRootTitle, ref, ...props }: PageShareTabProps) {
  const http = useHttpClient();
  const sitePages = useSitePages();
  const link = useCustomLink(slug, (text) => savePageSlug(http, pageId, text), props.onLinkChanged);
  const publicBox = usePublicBox(props.isPublic, (next) => savePagePublic(http, pageId, next));
  // False while a change is being saved, so a second press cannot start another request before the
  // first has been answered.
  const mayToggle = mayChangePublic(props.mayManage, publicBox.saving);

  const { follow, settle } = link;
  // Passes a newly saved slug on to the link's state, for example after a colleague changed it
  // while the tab was open.
  useEffect(() => follow(slug), [follow, slug]);
  // Exposes `settle` and nothing else, so the parent cannot reach the draft or the error.
  useImperativeHandle(ref, () => ({ settle }), [settle]);

  async function togglePublic(next: boolean): Promise<void> {
    // The parent is told only after `toggle` resolves to a true value. After a refusal nothing has
    // changed, and the error is shown from `publicBox`.
    if (mayToggle && (await publicBox.toggle(next))) props.onPublicChanged();
  }

  return (
    <ShareTab
      link={fullSiteAddress(sitePages, pageSharePath(pageId, slug))}
      prefix={PAGE_SHARE_PREFIX}
      slug={slug}
      maySaveSlug={props.maySaveSlug}
      slugDraft={link.draft}
      onSlugType={link.type}
      onSlugSave={link.save}
      slugError={link.error}
      isPublic={publicBox.value}
      mayChangePublic={mayToggle}
      publicError={publicBox.error}
      onTogglePublic={(next) => void togglePublic(next)}
      publicNote={shareRootTitle !== null && followedPublicNote(shareRootTitle)}
    />
  );
}
