/** So many of a dish on a kitchen ticket. */
export interface TicketLine {
  ProductID: number;
  ProductName: string;
  Qty: number;
  Rate: number;
}
