/** Five bars that say "somebody is speaking". */
export function Wave({ animated }: { animated: boolean }) {
  return (
    <span className="qv-floating-wave" data-animated={animated} aria-hidden>
      <i />
      <i />
      <i />
      <i />
      <i />
    </span>
  );
}
