/** Who keeps the ambient sound silent in this page because it plays something itself. */
interface AmbientLeases {
  /** Gives the operation that ends the lease; ending it twice does no harm. */
  acquire(reason: string): () => void;
  count(): number;
  subscribe(listener: () => void): () => void;
}

export function createAmbientLeases(): AmbientLeases {
  const leases = new Set<{ reason: string }>();
  const listeners = new Set<() => void>();
  const announce = () => {
    for (const listener of [...listeners]) listener();
  };
  return {
    acquire(reason) {
      const lease = { reason };
      leases.add(lease);
      announce();
      return () => {
        if (leases.delete(lease)) announce();
      };
    },
    count: () => leases.size,
    subscribe(listener) {
      const own = () => listener();
      listeners.add(own);
      return () => {
        listeners.delete(own);
      };
    },
  };
}

/** The one registry of this page. */
export const ambientLeases = createAmbientLeases();
