import { Label } from '@velmora/ui/form/label';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { type ReactNode, useId } from 'react';

export interface PromptFieldProps {
  label: string;
  placeholder: string;
  prompt: string;
  /** Shown after the title on the same line. */
  aside?: ReactNode;
  onChange(prompt: string): void;
}

/** The prompt of a card. It can be edited while the card generates. */
export function PromptField({ label, placeholder, prompt, aside, onChange }: PromptFieldProps) {
  const id = useId();
  return (
    <Label label={label} htmlFor={id} size="xs" aside={aside}>
      <Textarea
        id={id}
        value={prompt}
        placeholder={placeholder}
        className="h-24 resize-none"
        onChange={onChange}
      />
    </Label>
  );
}
