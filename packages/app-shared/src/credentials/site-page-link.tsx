import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import type { ReactNode } from 'react';
import { usePageConnect } from './page-connect-context';

export interface SitePageLinkProps extends Pick<ButtonProps, 'variant'> {
  /** The path of a page of the site. */
  path: string;
  onFollow?: () => void;
  children: ReactNode;
  'data-test'?: string;
}

/**
 * A link, in the look of a button, to where the person connects an account. Where the client's pages are not the
 * site's, it opens a new window: leaving the page in this one, or only trying to, stops the agent's work on the
 * computer.
 */
export function SitePageLink({ path, onFollow, children, variant = 'outline', ...rest }: SitePageLinkProps) {
  const opensElsewhere = usePageConnect() === 'site-page';
  return (
    <Button asChild variant={variant} {...rest}>
      <a
        href={useSitePages().address(path)}
        onClick={onFollow}
        {...(opensElsewhere && { target: '_blank', rel: 'noopener noreferrer' })}
      >
        {children}
      </a>
    </Button>
  );
}
