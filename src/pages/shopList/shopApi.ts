// The calls about the shop's products.
import { readPage } from '@/api/pages';
import { isRecord, listOf } from '@/api/read';
import { CannotOpen } from '@/api/refusal';
import { storeUrl } from '@/api/roots';
import { service } from '@/api/service';
import { store } from '@/features/orders/ordersApi';
import { readOpenGroup, readProduct } from '@/features/orders/product';

/**
 * Lets a guest load the product list and a single product, because these requests need no login.
 */
const openStore = service(storeUrl, { login: false });

export const fetchProducts = async () =>
  readPage(await openStore.get('/api/noToken/appPage/1/80'), readProduct).records;

/**
 * An empty id is refused here, before a request is sent.
 */
export async function getShop(id: string) {
  if (!id) throw new CannotOpen('商品不存在或已下架');
  // Encoding keeps an id that contains "/" or "?" within one path segment.
  const path = `/api/noToken/wxGetProductById/${encodeURIComponent(id)}`;
  return readProduct(await openStore.get(path, {}, { accepts: isRecord }));
}

/**
 * Asked through the order client instead of `openStore`, so not for guests.
 */
export const fetchOpenGroups = async (productId: number) =>
  listOf(readOpenGroup)(await store.get(`/api/order/pintuan/getPtOrderList/${productId}`));
