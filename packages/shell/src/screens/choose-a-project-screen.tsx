import { Button } from '@velmora/ui/button/button';

export interface ChooseAProjectScreenProps {
  /** The person is in a project now. */
  onEntered(): void;
  /** The person goes on in their private space. */
  onSkip(): void;
  onSignOut(): void;
}

export function ChooseAProjectScreen({ onSkip, onSignOut }: ChooseAProjectScreenProps) {
  return (
    <main
      data-test="choose-a-project-screen"
      className="flex h-full flex-col items-center justify-center gap-4"
    >
      <h1 className="text-xl font-semibold">選擇專案</h1>
      <Button data-test="choose-skip" variant="outline" onClick={onSkip}>
        先用私人空間
      </Button>
      <Button variant="link" onClick={onSignOut}>
        登出
      </Button>
    </main>
  );
}
