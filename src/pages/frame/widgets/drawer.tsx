import { Drawer as KitDrawer, type DrawerProps as KitDrawerProps, Tabs } from 'antd';
import { type ComponentRef, type FocusEvent, type ReactNode, useId } from 'react';
import { useIsWakingPress } from '../hooks/use-is-waking-press';
import { IsDrawerOpen } from '../hooks/use-saved-text';
import { classNames } from './class-names';
import { CloseButton } from './close-button';
import { FocusReturn } from './focus-return';
import './drawer.css';

interface DrawerTabs<Key extends string> {
  /** A tab with children of its own keeps them alive; the others show the drawer's. */
  items: readonly { key: Key; label: ReactNode; disabled?: boolean; children?: ReactNode }[];
  current: Key;
  onChange: (key: Key) => void;
}

interface DrawerProps<Key extends string>
  extends Pick<
    KitDrawerProps,
    | 'afterOpenChange'
    | 'zIndex'
    | 'keyboard'
    | 'focusable'
    | 'autoFocus'
    | 'className'
    | 'onKeyDown'
  > {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  /** A grey line above the title, and one below. */
  eyebrow?: ReactNode;
  subtitle?: ReactNode;
  /** Buttons beside the one that closes. */
  actions?: ReactNode;
  /** What else stays in sight under the title. */
  head?: ReactNode;
  tabs?: DrawerTabs<Key>;
  /** The bottom bar; its content stands at the right. */
  footer?: ReactNode;
  width?: number;
  /** The veil leaves the sidebar free, and the sidebar can be used. */
  besideSidebar?: boolean;
  children?: ReactNode;
}

/** Work beside the page. Head, tabs and bottom bar stay; what is between them scrolls. */
export function Drawer<Key extends string>(props: DrawerProps<Key>) {
  const { title, eyebrow, subtitle, actions, head, tabs, footer, children, ...frame } = props;
  const { width = 440, besideSidebar = false, className, ...kit } = frame;
  const titleId = useId();
  const isWakingPress = useIsWakingPress();
  const trapsFocus = kit.focusable?.trap ?? !besideSidebar;
  // Of a drawer that doesn't trap it, the kit would remember for good what had the focus last.
  const keepFocus = trapsFocus ? undefined : (event: FocusEvent) => event.stopPropagation();
  return (
    <>
      <FocusReturn isOpen={kit.open} />
      <KitDrawer
        size={width}
        closable={false}
        destroyOnHidden
        push={false}
        mask={{ closable: !isWakingPress }}
        focusable={{ trap: !besideSidebar }}
        rootClassName={besideSidebar ? 'qv-drawer-root qv-drawer-beside-sidebar' : 'qv-drawer-root'}
        classNames={{ body: classNames('qv-drawer', className) }}
        aria-labelledby={titleId}
        {...kit}
      >
        <div role="none" className="qv-drawer-content" onFocus={keepFocus}>
          <div className="qv-drawer-head">
            <div className="qv-drawer-heading">
              <div className="qv-drawer-titles">
                {eyebrow && <div className="qv-drawer-line">{eyebrow}</div>}
                <h2 id={titleId}>{title}</h2>
                {subtitle && <div className="qv-drawer-line">{subtitle}</div>}
              </div>
              {actions}
              <CloseButton onClick={kit.onClose} />
            </div>
            {head}
          </div>
          <IsDrawerOpen value={kit.open}>
            {tabs ? (
              <TabbedBody {...tabs} titleId={titleId}>
                {children}
              </TabbedBody>
            ) : (
              <Body>{children}</Body>
            )}
          </IsDrawerOpen>
          {footer && <div className="qv-drawer-foot">{footer}</div>}
        </div>
      </KitDrawer>
    </>
  );
}

function Body({ children }: { children: ReactNode }) {
  return <div className="qv-drawer-body">{children}</div>;
}

function TabbedBody<Key extends string>(
  props: DrawerTabs<Key> & { titleId: string; children: ReactNode },
) {
  const { items, current, onChange, titleId, children } = props;
  // The kit offers no way to name its tab list.
  const name = (tabs: ComponentRef<typeof Tabs> | null) =>
    tabs?.nativeElement?.querySelector('[role=tablist]')?.setAttribute('aria-labelledby', titleId);
  return (
    <Tabs
      ref={name}
      className="qv-drawer-tabs"
      activeKey={current}
      onChange={(key) => onChange(key as Key)}
      items={items.map((item) => ({
        ...item,
        children: <Body>{item.children ?? (item.key === current && children)}</Body>,
      }))}
    />
  );
}
