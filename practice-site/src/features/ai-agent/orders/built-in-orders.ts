import { demoOrders } from './demo-orders';
import { demoTaskOrder } from './demo-task-order';
import { memoryOrder } from './memory-order';
import type { Order } from './order';
import { taskSwitchOrder } from './task-switch';

export const BUILT_IN_ORDERS: readonly Order[] = [...demoOrders, demoTaskOrder, taskSwitchOrder, memoryOrder];
