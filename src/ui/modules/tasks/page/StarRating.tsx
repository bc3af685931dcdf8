import { Star } from "lucide-react";
import { cn } from "@/ui/kit/cn";

export const STARS = [1, 2, 3, 4, 5];

export const StarIcon = ({ size, isFilled }: { size: number; isFilled: boolean }) => (
  <Star
    aria-hidden
    size={size}
    strokeWidth={1.8}
    className={cn(isFilled ? "fill-current text-amber" : "text-ghost")}
  />
);

/** Shows a rating from 0 to 5 stars. */
export const StarRating = ({ rating }: { rating: number }) => (
  <span className="flex items-center gap-0.5">
    {STARS.map((star) => (
      <StarIcon key={star} size={14} isFilled={star <= rating} />
    ))}
    <span className="ml-1 font-mono text-small">{rating}</span>
  </span>
);
