// Group buys. A group is named by the number of the order that started it, and its members are the orders that carry
// this number and are not closed.
import { isPaid, isClosed, type GroupPart, type OrderItem } from '@/features/orders/order';
import type { OpenGroupBuy } from '@/features/orders/product';
import { refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { orders, type StoredOrder } from './orderRecords';

const GROUP_LIFE = 24 * 3_600_000;

interface Group extends Stored {
  orderSn: string;
  productId: number;
  size: number;
  nickName: string;
  userAvatar: string;
  createTimestamp: number;
}

const groups = kind<Group>('groupBuy', undefined, ['orderSn']);

const membersOf = (call: Call, superOrderSn: string): StoredOrder[] =>
  call
    .records(orders)
    .where({ superOrderSn })
    .filter((order) => !isClosed(order));

/** The places that the caller could take. An unpaid order holds its place. */
function freePlaces(call: Call, group: Group): number {
  const members = membersOf(call, group.orderSn);
  const isOpen = members.some(isPaid) && call.now.getTime() < group.createTimestamp + GROUP_LIFE;
  const isMember = members.some(({ userOpenid }) => userOpenid === call.account.userOpenid);
  return isOpen && !isMember ? group.size - members.length : 0;
}

export const openGroupsOf = (call: Call, productId: number): OpenGroupBuy[] =>
  call
    .records(groups)
    .where({ productId })
    .map((group) => {
      const { orderSn, nickName, userAvatar } = group;
      return { orderSn, nickName, userAvatar, surplusNum: freePlaces(call, group) };
    })
    .filter(({ surplusNum }) => surplusNum > 0);

/** Starts a group with the caller's new order, and gives the group's number. */
export function startGroup(call: Call, orderSn: string, { productId }: OrderItem, size: number): string {
  const { nickName, avatar: userAvatar } = call.account;
  call.records(groups).add({ orderSn, productId, size, nickName, userAvatar, createTimestamp: +call.now });
  return orderSn;
}

/** Gives the group's number when the caller may join it, or refuses. */
export function joinGroup(call: Call, orderSn: string, { productId }: OrderItem): string {
  const group = call.records(groups).find({ orderSn, productId });
  if (!group || freePlaces(call, group) < 1) refuse('该拼团已满员或已结束，请重新选择', 409);
  return orderSn;
}

export function groupPartOf(call: Call, { superOrderSn }: StoredOrder): GroupPart | undefined {
  const group = call.records(groups).find({ orderSn: superOrderSn });
  if (!group) return undefined;
  const surplusNum = group.size - membersOf(call, superOrderSn).filter(isPaid).length;
  const ptStatus = surplusNum > 0 ? '拼团中' : '拼团成功';
  return { ptStatus, createTimestamp: group.createTimestamp, superOrderSn, surplusNum };
}

/** The orders that may ship now that this one is paid: itself, or all of its group once that is full. */
export function readyToShip(call: Call, order: StoredOrder): StoredOrder[] {
  if (!order.superOrderSn) return [order];
  return groupPartOf(call, order)?.ptStatus === '拼团成功' ? membersOf(call, order.superOrderSn) : [];
}
