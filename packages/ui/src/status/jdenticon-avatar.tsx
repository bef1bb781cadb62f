import { cn } from '@velmora/core/look/cn';
import { generatedFaceOf } from '@velmora/core/look/generated-face';
import { useMemo, type ComponentProps } from 'react';

export interface JdenticonAvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  name: string;
  /** In pixels; the class sizes the disc to match. */
  size?: number;
}

/** The face of a person without a picture: the same name always gives the same one. */
export function JdenticonAvatar({ name, size = 32, className, ...rest }: JdenticonAvatarProps) {
  const face = useMemo(() => ({ __html: generatedFaceOf(name, size) }), [name, size]);
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex items-center justify-center overflow-hidden rounded-full bg-surface-press',
        className,
      )}
      // Drawn from a number that the name gives; the name itself never enters the markup.
      dangerouslySetInnerHTML={face}
    />
  );
}
