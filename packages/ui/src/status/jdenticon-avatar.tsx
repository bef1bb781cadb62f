import { cn } from '@velmora/core/cn';
import { minidenticon } from 'minidenticons';
import { useMemo, type ComponentProps } from 'react';

const BACKGROUND = '#364153';

export interface JdenticonAvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  name: string;
  /** In pixels; the class sizes the disc to match. */
  size?: number;
}

/** The face of a person without a picture: the same name always gives the same one. */
export function JdenticonAvatar({ name, size = 32, className, ...rest }: JdenticonAvatarProps) {
  const face = useMemo(() => ({ __html: faceOf(name || '?', size) }), [name, size]);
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

/** The ground is drawn, since the page's security policy forbids styles within markup. */
function faceOf(name: string, size: number): string {
  const ground = `<rect x="-1.5" y="-1.5" width="8" height="8" fill="${BACKGROUND}"/>`;
  return minidenticon(name, 70, 72)
    .replace('<svg', `<svg width="${size}" height="${size}" aria-hidden="true"`)
    .replace(/(<svg[^>]*>)/, `$1${ground}`);
}
