/** A line that breaks only after its commas and dots, as long as its pieces fit. */
export function Phrases({ children }: { children: string }) {
  const pieces = children.split(/(?<=，| · )/);
  return pieces.map((piece, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one text
    <span key={index} className="qv-home-phrase">
      {piece}
    </span>
  ));
}
