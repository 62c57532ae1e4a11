// Group buys. A group is named by the number of the order that started it, and its members are the orders that carry
// this number and are not closed. A refund or a deleted account therefore frees a place by itself.
import { GROUP_LIFE, isClosed, isPaid, type GroupPart, type OrderItem } from '@/features/orders/order';
import type { OpenGroupBuy } from '@/features/orders/product';
import { formerUser } from '../accounts';
import { refuse, type Call } from '../call';
import { kind, type Stored } from '../records';
import { sampleGroups } from '../samples/store/groups';
import { classmatesGroups } from './classmatesGroups';
import { products } from './goods';
import { orders, type StoredOrder } from './orderRecords';

export interface Group extends Stored {
  orderSn: string;
  productId: number;
  size: number;
  nickName: string;
  userAvatar: string;
  createTimestamp: number;
  /** A group is "open" from its starter's payment on, and stays "full" even when a member is refunded later. */
  phase: 'unpaid' | 'open' | 'full';
  /** The places that sample classmates have paid for. They have no accounts, and so no orders. */
  classmates: number;
}

const groups = kind<Group>('groupBuy', (_, store) => sampleGroups(store.of(orders).where()), ['orderSn']);

const endOf = ({ createTimestamp }: Group) => createTimestamp + GROUP_LIFE;
const hasRunOut = (call: Call, group: Group) => call.now.getTime() >= endOf(group);

const groupOf = (call: Call, { superOrderSn }: StoredOrder) =>
  superOrderSn ? call.records(groups).find({ orderSn: superOrderSn }) : undefined;

const membersOf = (call: Call, { orderSn }: Group): StoredOrder[] =>
  call
    .records(orders)
    .where({ superOrderSn: orderSn })
    .filter((order) => !isClosed(order));

const unpaidPlaces = (call: Call, group: Group) =>
  group.size - group.classmates - membersOf(call, group).filter(isPaid).length;

/** The places that the caller could take. An unpaid order holds its place. */
function freePlaces(call: Call, group: Group): number {
  if (group.phase !== 'open' || hasRunOut(call, group)) return 0;
  const members = membersOf(call, group);
  const isMember = members.some(({ userOpenid }) => userOpenid === call.account.userOpenid);
  return isMember ? 0 : group.size - group.classmates - members.length;
}

/** A group goes on when its starter deletes her account, so her name and picture are removed from it. */
export function forgetStarter(call: Call, userOpenid: string): void {
  const records = call.records(groups);
  for (const { orderSn } of call.records(orders).where({ userOpenid })) {
    const started = records.find({ orderSn });
    if (started) records.change(started.id, { nickName: formerUser, userAvatar: '' });
  }
}

export function openGroupsOf(call: Call, productId: number): OpenGroupBuy[] {
  const records = call.records(groups);
  for (const group of classmatesGroups(call.records(products).where(), call.now)) {
    if (!records.find({ orderSn: group.orderSn })) records.add(group);
  }
  return records.where({ productId, phase: 'open' }).flatMap((group) => {
    const surplusNum = freePlaces(call, group);
    const { orderSn, nickName, userAvatar } = group;
    return surplusNum > 0 ? { orderSn, nickName, userAvatar, surplusNum } : [];
  });
}

/** The group that a new order belongs to, and the time from which that group takes no payment. */
export interface Place {
  superOrderSn: string;
  endsAt: number;
}

const placeIn = (group: Group): Place => ({ superOrderSn: group.orderSn, endsAt: endOf(group) });

/** Starts a group with the caller's new order. */
export function startGroup(call: Call, orderSn: string, { productId }: OrderItem, size: number): Place {
  const { nickName, avatar: userAvatar } = call.account;
  const group = { orderSn, productId, size, nickName, userAvatar, createTimestamp: call.now.getTime() };
  return placeIn(call.records(groups).add({ ...group, phase: 'unpaid', classmates: 0 }));
}

/** Refuses when the caller may not join the group. */
export function joinGroup(call: Call, orderSn: string, { productId }: OrderItem): Place {
  const group = call.records(groups).find({ orderSn, productId });
  if (!group || freePlaces(call, group) < 1) refuse('该拼团已满员或已结束，请重新选择', 409);
  return placeIn(group);
}

/** When the order's group runs out, or null if it was not bought in a group. */
export function endOfGroup(call: Call, order: StoredOrder): number | null {
  const group = groupOf(call, order);
  return group ? endOf(group) : null;
}

/** Whether the order's group has run out before it was complete. */
export function hasFailed(call: Call, order: StoredOrder): boolean {
  const group = groupOf(call, order);
  return !!group && group.phase !== 'full' && hasRunOut(call, group);
}

export function groupPartOf(call: Call, order: StoredOrder): GroupPart | undefined {
  const group = groupOf(call, order);
  if (!group) return undefined;
  const part = { createTimestamp: group.createTimestamp, superOrderSn: group.orderSn };
  if (group.phase === 'full') return { ...part, ptStatus: '拼团成功', surplusNum: 0 };
  const ptStatus = hasFailed(call, order) ? '拼团失败' : '拼团中';
  return { ...part, ptStatus, surplusNum: unpaidPlaces(call, group) };
}

/** Counts a payment for the order's group. It returns the orders that may ship now: none until the group is full. */
export function countPayment(call: Call, order: StoredOrder): StoredOrder[] {
  const group = groupOf(call, order);
  if (!group) return [order];
  const isFull = unpaidPlaces(call, group) <= 0;
  call.records(groups).change(group.id, { phase: isFull ? 'full' : 'open' });
  return isFull ? membersOf(call, group) : [];
}
