import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

interface AddRowButtonProps {
  label: string;
  disabled?: boolean;
  onClick: () => void;
}

/** The rows must be in the same parent element, in which the new one gets the focus. */
export function AddRowButton({ label, disabled, onClick }: AddRowButtonProps) {
  return (
    <Button
      type="button"
      variant="outline"
      size="toolbar"
      disabled={disabled}
      onClick={({ currentTarget }) => addToWrite(onClick, currentTarget.parentElement)}
      className="self-start border-dashed text-xs"
    >
      <Icon name="plus" />
      {label}
    </Button>
  );
}
