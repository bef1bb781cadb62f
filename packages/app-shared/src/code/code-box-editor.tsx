import type { Extension } from '@codemirror/state';
import { cn } from '@velmora/core/look/cn';
import { codeBoxExtensions } from '@velmora/core/web/code/code-box-extensions';
import { codeBoxClass, type CodeBoxSize, codeBoxVars } from '@velmora/core/web/code/code-box-look';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useState } from 'react';
import { useEditorBox } from './use-editor-box';

export interface CodeBoxProps {
  value: string;
  /** Called with the whole text after each change by the person. */
  onChange: (text: string) => void;
  /** "javascript", "json" or "formula". Any other value gives a plain editor. */
  language?: unknown;
  /** The minimum height in rows. The editor grows with its text. */
  rows?: number;
  size?: CodeBoxSize;
  readOnly?: boolean;
  disabled?: boolean;
  placeholder?: string;
  ariaLabel?: string;
  extensions?: readonly Extension[];
  id?: string;
  className?: string;
}

/** The editor behind `CodeBox`. Screens use `CodeBox`, which loads this large module only when it is needed. */
export function CodeBoxEditor({
  value,
  onChange,
  language,
  rows = 8,
  size = 'sm',
  readOnly = false,
  disabled = false,
  placeholder,
  ariaLabel,
  extensions,
  id,
  className,
}: CodeBoxProps) {
  const [wrapper, setWrapper] = useState<HTMLElement | null>(null);
  const latestValue = useLatest(value);

  useEditorBox(wrapper, {
    value,
    onChange(text) {
      if (text !== latestValue.read()) onChange(text);
    },
    extensions: codeBoxExtensions({ language, readOnly, ariaLabel, extensions }),
    disabled,
    placeholder,
  });

  return (
    <div
      ref={setWrapper}
      id={id}
      aria-disabled={disabled || undefined}
      className={cn(codeBoxClass({ size, disabled, readOnly }), className)}
      style={codeBoxVars({ rows, size })}
    />
  );
}
