import { cn } from '@velmora/core/look/cn';
import { generatedFaceOf } from '@velmora/core/look/generated-face';
import { useMemo, type ComponentProps } from 'react';

export interface JdenticonAvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  name: string;
  /** In pixels. The class must set the same size. */
  size?: number;
}

/** A generated picture for a person without one. It is always the same for the same name. */
export function JdenticonAvatar({ name, size = 32, className, ...rest }: JdenticonAvatarProps) {
  const face = useMemo(() => ({ __html: generatedFaceOf(name, size) }), [name, size]);
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex items-center justify-center overflow-hidden rounded-full bg-surface-press',
        className,
      )}
      // This is safe, because it is generated from a hash of the name. The name itself is not in the markup.
      dangerouslySetInnerHTML={face}
    />
  );
}
