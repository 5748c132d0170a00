/*
 * Shows the login screen: the form in the main region beside the brand panel, between the
 * connection strip and the title bar. The layout takes the form as children and so depends on none
 * of its state.
 */
import type { ReactNode } from 'react';
import { ConnectionStrip } from '../frame/layout/connection-strip';
import { TitleBar } from '../frame/layout/title-bar';
import { BrandPanel } from './brand-panel';
import { LoginForm } from './login-form';
import './login-page.css';

export function LoginPage() {
  return (
    <LoginLayout>
      <LoginForm />
    </LoginLayout>
  );
}

function LoginLayout({ children }: { children: ReactNode }) {
  return (
    <div className="qv-login">
      <ConnectionStrip />
      <div className="qv-login-body">
        <BrandPanel />
        <main>{children}</main>
      </div>
      <TitleBar />
    </div>
  );
}
