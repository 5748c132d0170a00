import { useCallback, useLayoutEffect, useRef } from 'react';

/** For work that outlasts the render that began it: gives the value of the last render. */
export function useLatest<Value>(value: Value): () => Value {
  const latest = useRef(value);
  useLayoutEffect(() => {
    latest.current = value;
  });
  return useCallback(() => latest.current, []);
}
