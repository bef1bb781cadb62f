interface BracesOfferProps {
  disabled: boolean;
  onSwitch: () => void;
}

const BRACES = '{{ }}';

/** Suggests an Expression if a fixed value contains braces, which the site would not evaluate. */
export function BracesOffer({ disabled, onSwitch }: BracesOfferProps) {
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onSwitch}
      className="cursor-pointer self-start text-left text-xs/5 text-warning-ink underline underline-offset-2 disabled:cursor-not-allowed disabled:opacity-60"
    >
      這個值含有 {BRACES}，要改用運算式嗎？
    </button>
  );
}
