import { SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';
import type { ReactNode } from 'react';
import { CustomLinkField } from './custom-link-field';
import { ShareLink } from './share-link';

export interface ShareTabProps {
  /** The complete address of the Share Page. It is the same for everybody, whether the page is public or not. */
  link: string;
  prefix: string;
  slug: string | null;
  maySaveSlug: boolean;
  slugDraft: string;
  onSlugType: (text: string) => void;
  onSlugSave: () => void;
  slugError?: string | null;
  isPublic: boolean;
  mayChangePublic: boolean;
  publicError?: string;
  onTogglePublic: (next: boolean) => void;
  /** Shown if the item is public only because another one is. */
  publicNote?: ReactNode;
}

/** The 分享 tab of the dialog 分享與權限. Its host stores and saves the values. */
export function ShareTab(props: ShareTabProps) {
  const { publicNote, publicError } = props;
  return (
    <div data-test="share-tab" className="flex flex-col gap-4">
      <Label label={SHARE_TAB_WORDS.externalLink}>
        <ShareLink link={props.link} />
      </Label>
      <CustomLinkField
        prefix={props.prefix}
        slug={props.slug}
        editable={props.maySaveSlug}
        draft={props.slugDraft}
        onType={props.onSlugType}
        onSave={props.onSlugSave}
        error={props.slugError}
        testPrefix="share-slug"
      />
      <div className="flex flex-col gap-1.5">
        <ToggleWithNote
          title={SHARE_TAB_WORDS.public}
          note={props.isPublic ? SHARE_TAB_WORDS.publicLine : SHARE_TAB_WORDS.privateLine}
          pressed={props.isPublic}
          disabled={!props.mayChangePublic}
          onPressedChange={props.onTogglePublic}
          data-test="share-public"
        />
        {Boolean(publicNote) && (
          <StatusText size="xs" data-test="share-public-follow" className="pl-11.5">
            {publicNote}
          </StatusText>
        )}
        {publicError && (
          <StatusText tone="error" role="alert" data-test="share-public-error">
            {publicError}
          </StatusText>
        )}
      </div>
    </div>
  );
}
