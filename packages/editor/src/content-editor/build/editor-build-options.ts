import { getSchema, type AnyExtension, type Content } from '@tiptap/core';
import { buildExtensions, type ExtensionOptions } from './build-extensions';
import type { EditorLibs } from './editor-libs';
import { startContent } from './start-content';

/**
 * In "plain" mode the editor holds its own body and undo history. In "collab" mode one of the host's extensions
 * owns both.
 */
export type DocMode = 'plain' | 'collab';

export interface EditorBuildSettings extends Pick<
  ExtensionOptions,
  'placeholder' | 'pictureSource' | 'copyText'
> {
  docMode: DocMode;
  extraExtensions: readonly AnyExtension[];
  /** The start body, read in plain mode only: a `BodyDoc`, HTML or a list of nodes. */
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
