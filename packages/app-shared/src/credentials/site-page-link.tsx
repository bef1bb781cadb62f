import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Button, type ButtonProps } from '@velmora/ui/button/button';
import type { ReactNode } from 'react';
import { usePageConnect } from './page-connect-context';

export interface SitePageLinkProps extends Pick<ButtonProps, 'variant'> {
  /** The path of the page on the site. */
  path: string;
  children: ReactNode;
  'data-test'?: string;
}

/**
 * A link, styled as a button, to the page on which the person connects an account. If the client does not run on the
 * site's own pages it opens a new window, because leaving this page, or only trying to, stops the agent's work on the
 * computer.
 */
export function SitePageLink({ path, children, variant = 'outline', ...rest }: SitePageLinkProps) {
  const opensElsewhere = usePageConnect() === 'site-page';
  return (
    <Button asChild variant={variant} {...rest}>
      <a
        href={useSitePages().address(path)}
        {...(opensElsewhere && { target: '_blank', rel: 'noopener noreferrer' })}
      >
        {children}
      </a>
    </Button>
  );
}
