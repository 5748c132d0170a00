import { create } from 'zustand';
import type { UserProfile } from '#shared/api/session';
import type { RefreshOutcome } from '../api/client';

export interface Session {
  token: string | null;
  refreshToken: string | null;
  user: UserProfile | null;
  isLoggedIn: boolean;
}

export interface AuthStore extends Session {
  /** Fails with the server's refusal, and changes nothing then. */
  smsLogin(phone: string, code: string): Promise<void>;
  passwordLogin(phone: string, password: string): Promise<void>;
  /** Takes over a login that another flow has completed. */
  adoptLogin(token: string, user: UserProfile, refreshToken?: string | null): void;
  logout(): void;
  /** The server has ended the session: signs out and says why. */
  handleUnauthorized(errorCode?: string): void;
  refreshTokens(): Promise<RefreshOutcome>;
  refreshProfile(): Promise<void>;
}

export const SIGNED_OUT: Session = {
  token: null,
  refreshToken: null,
  user: null,
  isLoggedIn: false,
};

export const useAuthStore = create<AuthStore>()(() => ({
  ...SIGNED_OUT,
  smsLogin: async () => {},
  passwordLogin: async () => {},
  adoptLogin: () => {},
  logout: () => {},
  handleUnauthorized: () => {},
  refreshTokens: async () => ({ kind: 'refused' }),
  refreshProfile: async () => {},
}));

/**
 * Opens the stored session and keeps it alive while the page lives. Nobody knows whether someone is
 * signed in before this completes, so the first screen waits for it. It never asks the server.
 */
export async function startSession(): Promise<void> {}
