/*
 * Joins the built-in orders into one read-only list. Groups are spread and single orders are added
 * as they are, so each entry is one order.
 */
import { browserOrders } from './browser-orders';
import { demoOrders } from './demo-orders';
import { demoTaskOrder } from './demo-task-order';
import { folderOrders } from './folder-orders';
import { memoryOrder } from './memory-order';
import type { Order } from './order';
import { recordingOrder } from './recording-order';
import { taskSwitchOrder } from './task-switch';

export const BUILT_IN_ORDERS: readonly Order[] = [
  ...demoOrders,
  demoTaskOrder,
  ...folderOrders,
  recordingOrder,
  ...browserOrders,
  taskSwitchOrder,
  memoryOrder,
];
