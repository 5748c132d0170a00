import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { distanceToBottom } from './dom';

const USER_INPUTS = ['wheel', 'keydown', 'pointerdown'];

interface Options {
  /** So near the end still counts as being there. */
  marginPx: number;
  /** Somebody works with what is on screen, and it must not move. */
  held?: boolean;
  onMoved?: (scroller: HTMLElement) => void;
}

const sizeOf = ({ clientHeight, scrollHeight }: HTMLElement) => `${clientHeight}/${scrollHeight}`;

/**
 * Keeps a scrolling area at its end while its content grows, until the user scrolls away. It acts
 * between layout and paint, so no frame shows the old position, and it forces no layout of its own.
 */
export function useBottomEdge({ marginPx, held = false, onMoved }: Options) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const position = useRef({ isFollowing: true, scrollTop: 0 });
  /** The size that was last caught up with, and whether the user has been at the area since. */
  const settled = useRef({ size: '', isTouched: false });

  /** Gives whether the end is shown: not where the area is held, nor once the user has scrolled away. */
  function settle(isHeld = held): boolean {
    const element = scroller.current;
    if (!element) return false;
    const follows = position.current.isFollowing && !isHeld;
    // The browser would keep some line in its place, and that would look like the user's scrolling.
    element.style.overflowAnchor = follows ? 'none' : '';
    if (follows) element.scrollTop = element.scrollHeight;
    position.current.scrollTop = element.scrollTop;
    settled.current = { size: sizeOf(element), isTouched: false };
    onMoved?.(element);
    return follows;
  }

  function onScroll(): void {
    const element = scroller.current;
    // Our own jump is reported a frame late, when new words may have moved the end away again.
    if (!element || element.scrollTop === position.current.scrollTop) return;
    // The browser pulls back an area that has shrunk. If it has grown again before that is reported,
    // it stands far from its end though nobody has scrolled.
    const { size, isTouched } = settled.current;
    if (position.current.isFollowing && !isTouched && size !== sizeOf(element)) return;
    const { scrollTop } = element;
    const isLeaving = scrollTop < position.current.scrollTop && !position.current.isFollowing;
    const isFollowing = distanceToBottom(element) <= (isLeaving ? 0 : marginPx);
    position.current = { isFollowing, scrollTop };
    if (!isFollowing) element.style.overflowAnchor = '';
    onMoved?.(element);
  }

  function follow(isFollowing = true): void {
    position.current.isFollowing = isFollowing;
    settle();
  }

  /** Takes back what the browser has scrolled by itself. */
  function stay(): void {
    if (scroller.current) scroller.current.scrollTop = position.current.scrollTop;
  }

  const onResize = useEffectEvent(() => settle());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new observer reports at once, which catches up after a hold
  useLayoutEffect(() => {
    const observer = new ResizeObserver(() => onResize());
    for (const { current } of [scroller, content])
      if (current) observer.observe(current, { box: 'border-box' });
    return () => observer.disconnect();
  }, [held]);

  useEffect(() => {
    const element = scroller.current;
    const touch = (): void => {
      settled.current.isTouched = true;
    };
    for (const input of USER_INPUTS) element?.addEventListener(input, touch, { passive: true });
    return () => {
      for (const input of USER_INPUTS) element?.removeEventListener(input, touch);
    };
  }, []);

  return { scroller, content, onScroll, follow, settle, stay };
}
