import { ContentEditor } from '@velmora/app-shared/editor/content-editor';
import type { ContentEditorProps } from '@velmora/app-shared/editor/content-editor-props';
import type { LiveBodyParts } from '@velmora/hooks/live-body/live-body-state';
import { NotLoaded } from '@velmora/shell/screens/not-loaded';

export interface PageBodyProps extends Omit<ContentEditorProps, 'docMode' | 'content' | 'extraExtensions'> {
  parts: LiveBodyParts | null;
  /** The parts will not come: their code did not load. */
  buildFailed: boolean;
}

/** The editor starts empty. Its words come with the replay of the update log, which begins at `onReady`. */
export function PageBody({ parts, buildFailed, ...props }: PageBodyProps) {
  if (buildFailed) return <NotLoaded />;
  return parts && <ContentEditor {...props} docMode="collab" extraExtensions={parts.extensions} fillHeight />;
}
