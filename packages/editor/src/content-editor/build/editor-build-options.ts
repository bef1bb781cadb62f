import { getSchema, type AnyExtension, type Content } from '@tiptap/core';
import { buildExtensions, type ExtensionOptions } from './build-extensions';
import type { EditorLibs } from './editor-libs';
import { startContent } from './start-content';

/**
 * In "plain" mode, the editor has its own body and undo history. In "collab" mode, both belong to one of the host's
 * extensions.
 */
export type DocMode = 'plain' | 'collab';

export interface EditorBuildSettings extends Pick<
  ExtensionOptions,
  'placeholder' | 'pictureSource' | 'copyText'
> {
  docMode: DocMode;
  extraExtensions: readonly AnyExtension[];
  /** The initial content, only used in plain mode: a `BodyDoc`, HTML or a list of nodes. */
  content?: unknown;
}

export function editorBuildOptions(
  libs: EditorLibs,
  { docMode, extraExtensions, content, ...rest }: EditorBuildSettings,
): { extensions: AnyExtension[]; content?: Content } {
  const isPlain = docMode === 'plain';
  const extensions = buildExtensions(libs, { ...rest, undoRedo: isPlain, extras: extraExtensions });
  if (!isPlain || content == null) return { extensions };
  return { extensions, content: startContent(content, getSchema(extensions)) };
}
