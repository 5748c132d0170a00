/** What keeps the ambient sound silent at the moment. */
export interface CaptureSnapshot {
  active: boolean;
  /** In the order of plain text. */
  reasons: string[];
}

interface CaptureState {
  snapshot(): CaptureSnapshot;
  /** Gives whether `active` flipped. */
  set(reason: string, on: boolean): boolean;
}

/** Collects the reasons for silence and announces only the change between some and none. */
export function createCaptureState(onChange?: (state: CaptureSnapshot) => void): CaptureState {
  const reasons = new Set<string>();
  const snapshot = () => ({ active: reasons.size > 0, reasons: [...reasons].sort() });
  return {
    snapshot,
    set(reason, on) {
      const wasActive = reasons.size > 0;
      if (on) reasons.add(reason);
      else reasons.delete(reason);
      if (wasActive === reasons.size > 0) return false;
      onChange?.(snapshot());
      return true;
    },
  };
}
