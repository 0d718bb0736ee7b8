#pragma once
// A queue for uploads that must not get lost: each record is kept in a file of its own until a server has it.
//
//     class EventSender : public ReliableRequestProcessor
//     {
//       public:
//         EventSender() : ReliableRequestProcessor(std::make_unique<EventBatch>()) {}
//         ...
//     };
//
//     auto sender = std::make_unique<LiveQueue<EventSender>>();
//     sender->Start();
//     sender->ProcessRequest(std::make_unique<EventInfo>(...));
//
// The queue's own thread stores the records, joins them into batches and sends these. A failing batch is sent four
// times at most. What is still unsent then, or when the queue ends, is sent by the next queue that has the folder to
// itself.
#include "ZorvikCore/WebRequestSender.h"
#include <atomic>
#include <deque>
#include <mutex>
#include <set>
#include <thread>

class ReliableRequestProcessor
{
  public:
    // A record as it is passed to ProcessRequest.
    struct QueuedRequestInfo
    {
        virtual ~QueuedRequestInfo() = default;
        virtual std::string ToRequestData() = 0; // called on the queue's thread
    };

    // A record as text, ready to be stored and sent.
    struct RequestInfo
    {
        std::string data;
        std::string ID; // "req_1700000000-12": Unix seconds and a counter; also the name of its file
    };

    struct BatchBuilder
    {
        virtual ~BatchBuilder() = default;
        virtual void Clear() = 0;
        virtual void AddRequest(const RequestInfo& request) = 0;
        virtual std::string BuildData() = 0; // returns the body of a request with all added records
        virtual std::size_t MaxBatchSize() = 0;
        virtual double BatchingDelayInSecs() = 0;
    };

    // A batch that is being sent or waits for a retry.
    struct Request
    {
        std::string data;
        HttpRequest request;
        std::vector<std::string> requestIDs;
        int timesRetries = 0;
        double sendStartTime = 0; // both by Clock::Seconds()
        double retryStartTime = 0;
        std::future<std::shared_ptr<const HttpResponse>> task;
    };

    explicit ReliableRequestProcessor(std::unique_ptr<BatchBuilder> batchBuilder);
    ReliableRequestProcessor(const ReliableRequestProcessor&) = delete;
    virtual ~ReliableRequestProcessor() = default;

    void Start();

    // May be called from any thread.
    void ProcessRequest(std::unique_ptr<QueuedRequestInfo> requestInfo);
    void Pause(bool pause); // records are still stored

    // Cancels running requests, ends the thread, and stores the records that it hasn't seen yet.
    virtual void Destroy();

  protected:
    static constexpr std::size_t MAX_CONCURRENT_REQUESTS = 5;
    static constexpr int MAX_RETRIES = 3;
    static constexpr double RETRY_DELAY_IN_SECS = 3;
    static constexpr double SEND_TIME_LIMIT_IN_SECS = 30;

    // The queue's thread calls the functions below.
    virtual HttpRequest MakeWebRequest(const Request& req) = 0;
    virtual int GetMaxRequestAgeInDays() = 0; // 0: stored records never expire
    virtual std::string GetRequestDirectoryPath() = 0;
    virtual bool IsReadyForRequests() { return true; } // while false, stored records wait
    virtual bool IsRequestReadyToSend(const RequestInfo&) { return true; }
    virtual bool ShouldRetryInEditor() { return true; }
    virtual void RequestStarted(const std::string& /*id*/, QueuedRequestInfo&) {}
    virtual void RequestComplete(const std::string& /*id*/, const std::string& /*requestData*/,
                                 const std::string& /*responseData*/, bool /*success*/, float /*seconds*/)
    {
    }
    virtual void OnGotPauseHttpCode(int /*status*/, const Request&) {}
    // `response` is nullptr if the server wasn't reached.
    virtual void OnLogFailedRequest(const Request& req, const HttpResponse* response, const std::string& headersInfo,
                                    bool willRetry, float seconds);

    void AddCommonHttpCodesToRetry();
    static std::string BuildRequestIdsString(const std::vector<std::string>& ids);

    // One round of the queue's thread.
    void Update();

    bool ShouldLog = true;
    // Only successful statuses (200 to 299) are looked up here: all others are retried anyway.
    std::set<int> _retryHttpCodes, _pauseHttpCodes;

  private:
    virtual void EndsInTime() = 0; // implemented by LiveQueue only

    void LoadStoredRequest();
    void StoreIncoming();
    void CollectResults();
    void RetryFailedRequests();
    void StartNextRequest();

    std::unique_ptr<QueuedRequestInfo> NextIncoming();
    RequestInfo Store(QueuedRequestInfo& record);
    void DeleteFiles(const std::vector<std::string>& ids);
    void Send(Request request);
    void RetryLater(Request request);
    void LogRefusal(const char* message, const char* statusField, int status, const Request& request, float seconds);
    std::string PathOf(const std::string& id);

    const std::unique_ptr<BatchBuilder> _batchBuilder;
    std::mutex _incomingLock;
    std::deque<std::unique_ptr<QueuedRequestInfo>> _incomingRequests;
    std::atomic<bool> _queueIsPaused = false;

    // Used by the queue's thread alone.
    std::string _logPathRoot;
    unsigned _lastLogID = 0;
    std::optional<std::deque<std::string>> _storedIds; // records left by earlier queues; nullopt until looked up
    std::shared_ptr<void> _folderUse;
    std::deque<RequestInfo> _waitingRequests;
    std::vector<Request> _processingRequests, _failedRequests;

    const CancellationSource _cancellationTokenSource;
    std::thread _updateTask;
};

// Queues are created as LiveQueue<YourQueue>, since YourQueue alone is abstract. LiveQueue's destructor ends the thread
// while all members that the thread uses still exist.
template <class Queue>
class LiveQueue final : public Queue
{
  public:
    using Queue::Queue;
    ~LiveQueue() override { Queue::Destroy(); }

  private:
    void EndsInTime() override {}
};
