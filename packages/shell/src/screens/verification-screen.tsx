import { Button } from '@velmora/ui/button/button';
import type { ReactNode } from 'react';
import { StartScreen } from './start-screen';

export interface VerificationScreenProps {
  title: string;
  description: string;
  /** The value of the screen's `data-test` attribute. */
  testId: string;
  onSignOut(): void;
  children: ReactNode;
}

/** The frame of the screens that are shown instead of the workspace until a code was accepted. */
export function VerificationScreen({ onSignOut, children, ...screen }: VerificationScreenProps) {
  return (
    <StartScreen {...screen}>
      <div className="flex w-full flex-col gap-4">{children}</div>
      <Button variant="link" onClick={onSignOut}>
        登出
      </Button>
    </StartScreen>
  );
}
