/*
 * Draws one format button with a tooltip and keeps its pressed state in step with the editor,
 * while the caller decides through `onPress` what a press does.
 */
import type { Editor } from '@tiptap/core';
import { isFormatActive, type FormatButton } from '@velmora/editor/content-editor/format-commands';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useEditorValue } from '../use-editor-value';

export interface ToolbarButtonProps {
  editor: Editor;
  button: FormatButton;
  onPress(): void;
}

export function ToolbarButton({ editor, button: { kind, label, icon }, onPress }: ToolbarButtonProps) {
  // For `link` this value is not shown: `aria-pressed` is then `undefined`, and React leaves the
  // attribute out.
  const isActive = useEditorValue(editor, () => isFormatActive(editor, kind));
  return (
    <Tooltip content={label}>
      <IconButton label={label} aria-pressed={kind === 'link' ? undefined : isActive} onClick={onPress}>
        <Icon name={icon} />
      </IconButton>
    </Tooltip>
  );
}
