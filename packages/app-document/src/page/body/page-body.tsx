import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import type { ContentEditorProps } from '@velmora/app-shared/editor/content-editor-props';
import type { LiveBodyParts } from '@velmora/hooks/live-body/live-body-state';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';

export interface PageBodyProps extends Omit<ContentEditorProps, 'docMode' | 'content' | 'extraExtensions'> {
  parts: LiveBodyParts | null;
  /** True if the code of the editor could not be loaded. */
  buildFailed: boolean;
}

/** The editor starts empty. Its text comes from the update log, which is read after `onReady`. */
export function PageBody({ parts, buildFailed, ...props }: PageBodyProps) {
  if (buildFailed) return <NotLoaded />;
  return parts && <ContentEditor {...props} docMode="collab" extraExtensions={parts.extensions} fillHeight />;
}
