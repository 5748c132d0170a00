/*
 * Describes one POST that carries a batch of events unchanged.
 */
import { post } from '../call';
import type { ProductEventBatch } from '../system';

export const statisticsEndpoints = {
  sendProductEvents: (batch: ProductEventBatch) => post('/product-events', batch),
};
