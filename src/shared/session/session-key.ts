/** Where page storage holds who is signed in. The core looks there for tokens that must not spread. */
export const SESSION_KEY = 'quorvel-auth';
